#pragma once

#include "utils/turns.h"
#include "widgets/toast/app_toast.h"

// Tells how something has ended that goes on when its page is closed. Taken before the wait; another account hears nothing.
class LateToast
{
public:
    explicit LateToast(QQmlEngine *engine);

    bool isWanted() const { return m_toast && m_session.isCurrent(); }       // and the providers are still there
    void show(const QString &text) const;
    void fail(const QString &text) const;

private:
    QPointer<AppToast> m_toast;
    Turn m_session;
};
