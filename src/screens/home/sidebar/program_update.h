#pragma once

#include "services/shell/update_service.h"
#include "utils/turns.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

class AppToast;
class SessionProviders;
class Texts;

// Whether there is a newer version, and how far it has come once the user wants it.
class ProgramUpdate : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to the home screen")
    Q_PROPERTY(bool isAvailable READ isAvailable NOTIFY changed)
    Q_PROPERTY(QString version READ version NOTIFY changed)
    Q_PROPERTY(bool isServerUnavailable MEMBER m_isServerUnavailable NOTIFY changed)
    Q_PROPERTY(bool isFetching MEMBER m_isFetching NOTIFY changed)
    Q_PROPERTY(double progress MEMBER m_progress NOTIFY changed)           // 0 to 1; 0 while nobody knows

public:
    ProgramUpdate(SessionProviders &providers, AppToast &toast, const Texts &texts);
    ~ProgramUpdate() override { m_stop.request_stop(); }

    bool isAvailable() const { return m_update.has_value(); }
    QString version() const { return m_update ? m_update->version : QString(); }

    void look();                                // whether there is one
    void lookAgain();                           // if the last look was more than an hour ago
    Q_INVOKABLE void start();
    Q_INVOKABLE void cancel();

signals:
    void changed();

private:
    bool hasChats() const;
    QCoro::Task<> check();
    QCoro::Task<> run();

    SessionProviders &m_providers;
    AppToast &m_toast;
    const Texts &m_texts;
    std::optional<UpdateInfo> m_update;
    bool m_isServerUnavailable = false;
    bool m_isFetching = false;
    double m_progress = 0;
    std::optional<milliseconds> m_lastCheck;
    std::stop_source m_stop;
    Turns m_life;
};
