#pragma once

#include "services/account/account_entry.h"
#include "utils/turns.h"

#include <QCoroTask>

#include <functional>

class SessionProviders;

enum class AccountSwitchOutcome {
    done,
    busy,                                       // another switch, a sign-in, a logout or a deletion is under way
    sending,
    inCall,
    unavailable,                                // there is no such account, or no room for a new one
};

// Takes the running program from one signed-in account to another. Nothing of the one that is left is seen, sent or
// stored for the one that comes.
class AccountSwitcher
{
public:
    explicit AccountSwitcher(SessionProviders &providers) : m_all(providers) {}

    bool isSwitching() const { return m_isSwitching; }
    // What keeps the user from leaving the account now; none = nothing does.
    std::optional<AccountSwitchOutcome> blocker(bool interruptSends = false) const;

    // These two throw what kept the next account from coming.
    QCoro::Task<AccountSwitchOutcome> switchTo(int slot, bool interruptSends = false);
    QCoro::Task<AccountSwitchOutcome> beginAddAccount();            // the sign-in follows, on a free slot

    // While nobody is signed in on the active slot: whose account the user can go back to.
    std::optional<AccountEntry> returnAccount() const;
    QCoro::Task<> cancelAddAccount();                               // and does so

    // The active account has left this machine: goes on with another one, if there is one. Throws as switchTo().
    QCoro::Task<> afterSessionEnded();

private:
    QCoro::Task<> move(int slot);
    QCoro::Task<> guarded(std::function<QCoro::Task<>()> change);
    QCoro::Task<> exchange(int slot);
    QCoro::Task<> suspend();
    QCoro::Task<> sayGoodbye();
    QCoro::Task<> pauseSync();
    QCoro::Task<> continueElsewhere();
    QCoro::Task<> activate(int slot);

    SessionProviders &m_all;
    bool m_isSwitching = false;
    std::optional<int> m_returnSlot;            // where adding an account began
    Turns m_life;
};
