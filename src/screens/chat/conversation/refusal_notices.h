#pragma once

#include "utils/turns.h"

#include <QObject>

class AppToast;
class QQmlEngine;
class SessionProviders;

// Tells the user what the service has refused, wherever they are by then, and in which chat that was. What comes while
// nobody looks at the window waits until somebody does.
class RefusalNotices : public QObject
{
    Q_OBJECT

public:
    RefusalNotices(QQmlEngine &engine, SessionProviders &providers);
    Q_INVOKABLE void closeStorageNotice() { m_isStorageNoticeOpen = false; }

private:
    void tell(qint64 chatId, const QString &text);
    void show(const QString &text);
    void showMissed();
    bool isSeen() const;

    QQmlEngine &m_engine;
    SessionProviders &m_providers;
    bool m_isStorageNoticeOpen = false;                     // it speaks for every file that is refused meanwhile
    QStringList m_missed;
    Turn m_session;                                         // in which they were
};
