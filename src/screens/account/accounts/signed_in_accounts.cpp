#include "signed_in_accounts.h"

#include "providers/account/account_switcher.h"
#include "providers/account/account_unread_watcher.h"
#include "providers/account/auth_provider.h"
#include "providers/account/logout_service.h"
#include "providers/session_providers.h"
#include "texts/interface_text.h"
#include "utils/background.h"
#include "widgets/pages/navigator.h"
#include "widgets/toast/app_toast.h"

void SignedInAccounts::classBegin()
{
    m_providers = engineObject<SessionProviders>(qmlEngine(this));
    connect(&m_providers->unread, &AccountUnreadWatcher::changed, this, &SignedInAccounts::changed);
    connect(&m_providers->auth, &AuthProvider::changed, this, &SignedInAccounts::changed);
}

AccountLook SignedInAccounts::lookOf(const AccountEntry &account) const
{
    return AccountLook::of(account, account.slot == m_providers->accounts.activeSlot());
}

QVariantList SignedInAccounts::all() const
{
    const QList<AccountEntry> accounts = m_providers->accounts.accounts();
    QVariantList looks;
    if (accounts.size() < 2 && !accounts.value(0).notificationsOff)
        return looks;
    for (const AccountEntry &account : accounts)
        looks.append(QVariant::fromValue(lookOf(account)));
    return looks;
}

QVariantList SignedInAccounts::others() const
{
    QVariantList looks;
    for (const AccountEntry &account : m_providers->accounts.others())
        looks.append(QVariant::fromValue(lookOf(account)));
    return looks;
}

QList<int> SignedInAccounts::unread() const
{
    QList<int> counts;
    for (int slot = 0; slot < AccountScope::slotCount; ++slot)
        counts << (slot == m_providers->accounts.activeSlot() ? 0 : m_providers->unread.count(slot));
    return counts;
}

bool SignedInAccounts::canAdd() const
{
    return m_providers->accounts.active() && m_providers->accounts.canAddAccount();
}

bool SignedInAccounts::hasUnread() const
{
    return m_providers->unread.anyUnread();
}

QString SignedInAccounts::returnName() const
{
    const auto account = m_providers->switcher.returnAccount();
    return account ? account->name : QString();
}

void SignedInAccounts::refresh()
{
    inBackground(m_providers->unread.refresh(true));
}

bool SignedInAccounts::leave()
{
    QQmlEngine *engine = qmlEngine(this);
    if (const auto obstacle = m_providers->switcher.blocker()) {
        const QString reason = obstacle == AccountSwitchOutcome::busy     ? fixedText<"accountIsSwitching">()
                               : obstacle == AccountSwitchOutcome::inCall ? fixedText<"endCallFirst">()
                                                                          : fixedText<"waitForSending">();
        engineObject<AppToast>(engine)->show(reason, {.isError = true});
        return false;
    }
    engineObject<Navigator>(engine)->closeAll();
    return true;
}

void SignedInAccounts::switchTo(int slot)
{
    if (leave())
        inBackground(m_providers->switcher.switchTo(slot));
}

void SignedInAccounts::add()
{
    if (leave())
        inBackground(m_providers->switcher.beginAddAccount());
}

void SignedInAccounts::goBack()
{
    m_providers->auth.clearError();
    inBackground(m_providers->switcher.cancelAddAccount());
}

void SignedInAccounts::logOut()
{
    inBackground(logOutWithoutLoss());
}

QCoro::Task<> SignedInAccounts::logOutWithoutLoss()
{
    const Turn life = m_life.next();
    const bool losesSomething = co_await m_providers->logout.losesSomething();
    if (!life.isCurrent())
        co_return;
    if (losesSomething)
        emit lossFeared();
    else
        logOutAnyway();
}

void SignedInAccounts::logOutAnyway()
{
    engineObject<Navigator>(qmlEngine(this))->closeAll();
    inBackground(m_providers->logout.performFullLogout());
}
