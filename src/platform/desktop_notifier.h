#pragma once

#include "notifier.h"

#include "utils/deferred.h"

#include <QMap>
#include <QObject>

// Speaks with the desktop's notification service over the session bus.
class DesktopNotifier : public QObject, public Notifier
{
    Q_OBJECT

public:
    DesktopNotifier();

    QCoro::Task<> show(DesktopNotification notification) override;
    QCoro::Task<> cancel(qint64 id) override;
    QList<ShownNotification> shown() const override;

private slots:
    void onClosed(uint serverId);
    void onAction(uint serverId, const QString &action);
    void onActivationToken(uint serverId, const QString &token);

private:
    struct OnScreen
    {
        uint serverId = 0;
        QString payload;
    };

    QCoro::Task<uint> send(DesktopNotification notification, uint replacedId);
    QCoro::Task<> askForMarkup();
    std::optional<qint64> idOf(uint serverId) const;

    QMap<qint64, OnScreen> m_onScreen;
    QMap<qint64, Deferred<>> m_beingSent;       // the server's id comes with its answer: later calls wait for it
    std::optional<bool> m_readsMarkup;
};
