#pragma once

#include "utils/timer.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QObject>

class AppBadge;
class SessionProviders;
class TrayService;
class WindowTitleService;

// Keeps the program's parts in step with who is signed in, with what is unread, and with the program coming to the
// front and going away.
class RootController : public QObject
{
    Q_OBJECT

public:
    RootController(SessionProviders &providers, TrayService &tray, WindowTitleService &title, AppBadge &badge);

    void showTray();                                // if the user wants it
    void comeForward();                             // the program is in front: it must hear what happens
    QCoro::Task<> sayGoodbye();                     // before the program ends; takes 900 ms at most

signals:
    void sessionExpired(const QString &account);    // the service has ended it; no name: nobody else is signed in
    void otherAccountShown();                       // in its place

private:
    void followSession();
    void ensureSocket();
    void onResumed();
    void beginSession();
    QCoro::Task<> startNotifications();
    void tellTray();
    void updateBadge();
    QCoro::Task<> endExpiredSession();
    QCoro::Task<> unlockWithBiometrics();

    SessionProviders &m_providers;
    TrayService &m_tray;
    WindowTitleService &m_title;
    AppBadge &m_badge;
    bool m_isWired = false;
    int m_sessionCounter = -1;                      // of the session that was begun last
    int m_lastBadge = -1;                           // none was shown yet
    Timer m_resume;
    Timer m_confirming;
    Turns m_life;
};
