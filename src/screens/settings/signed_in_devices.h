/*
 * Offers QML two lists of device sessions, the current one and the others, with the state of their
 * loading. The models are filled from m_sessions, and changed() tells of the waiting, error and
 * unoffered states together. The QML engine must call classBegin() before anything else is used,
 * since the service is made there.
 */
#pragma once

#include "device_look.h"
#include "utils/turns.h"
#include "utils/value_rows.h"

#include <QCoroTask>
#include <QQmlParserStatus>

class QrLoginService;

// The devices on which the account is signed in, and their end.
class SignedInDevices : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(QAbstractItemModel *current READ current CONSTANT)
    Q_PROPERTY(QAbstractItemModel *others READ others CONSTANT)
    Q_PROPERTY(bool isWaiting READ isWaiting NOTIFY changed)            // for the first answer
    Q_PROPERTY(QString error MEMBER m_error NOTIFY changed)
    Q_PROPERTY(bool isUnoffered MEMBER m_isUnoffered NOTIFY changed)    // the service has no such list

public:
    QAbstractItemModel *current() { return &m_current; }
    QAbstractItemModel *others() { return &m_others; }
    // A failed first load ends the waiting too, though m_sessions is still unset.
    bool isWaiting() const { return !m_sessions && m_error.isEmpty(); }

    Q_INVOKABLE void load();
    Q_INVOKABLE void terminate(qint64 sessionId);
    Q_INVOKABLE void terminateOthers();

    void classBegin() override;
    void componentComplete() override {}

signals:
    void changed();

private:
    QCoro::Task<> fetch();
    QCoro::Task<> end(QCoro::Task<> request, std::function<bool(const DeviceSession &)> isEnded, QString success);
    void refresh();

    std::shared_ptr<QrLoginService> m_service;
    // Unset until a load succeeds; an empty list is an answer.
    std::optional<QList<DeviceSession>> m_sessions;
    ValueRows<DeviceLook> m_current;
    ValueRows<DeviceLook> m_others;
    QString m_error;
    bool m_isUnoffered = false;
    // Moved on by each load and each ended session.
    Turns m_loads;
    Turns m_life;
};
