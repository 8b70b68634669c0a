#pragma once

#include "services/account/account_unread.h"
#include "utils/timer.h"
#include "utils/turns.h"

#include <QMap>
#include <QObject>

class AccountRegistry;

// How many messages wait for the signed-in accounts that are not the active one.
class AccountUnreadWatcher : public QObject
{
    Q_OBJECT

public:
    AccountUnreadWatcher(ApiService &api, Preferences &preferences, const AccountRegistry &accounts);

    int count(int slot) const { return m_counts.value(slot); }
    bool anyUnread() const;

    void start();                                   // from now on it asks every two minutes
    // Not again within 20 s, unless it is forced. An account that doesn't answer keeps its last count. Never fails.
    QCoro::Task<> refresh(bool isForced = false);
    void noteIncoming(int slot);                    // a push has told of one more
    void reset();                                   // another account is the active one

signals:
    void changed();
    void recounted(int slot, int before, int now);  // the service has told another number than the one known

private:
    using Counts = QMap<int, int>;                  // by slot; those that were never learnt are missing

    QCoro::Task<> fetch(AccountEntry account);
    void publish(const Counts &counts);

    const AccountRegistry &m_accounts;
    AccountUnread m_unread;
    Counts m_counts;
    Timer m_periodic;
    std::optional<milliseconds> m_startedAt;        // the last refresh, since the account became the active one
    Counts m_learnt;                                // by the refresh that runs
    Turn m_running;
    Turns m_stays;                                  // moves on with every reset
};
