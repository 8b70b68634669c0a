#include "account_unread_watcher.h"

#include "services/account/account_registry.h"

using namespace std::chrono_literals;

static constexpr milliseconds interval = 120s;
static constexpr milliseconds shortestPause = 20s;

AccountUnreadWatcher::AccountUnreadWatcher(ApiService &api, Preferences &preferences, const AccountRegistry &accounts)
    : m_accounts(accounts), m_unread(api, preferences)
{
}

bool AccountUnreadWatcher::anyUnread() const
{
    return std::any_of(m_counts.begin(), m_counts.end(), [](int count) { return count > 0; });
}

void AccountUnreadWatcher::start()
{
    if (!m_periodic.isActive())
        m_periodic.startRepeating(interval, [this] { refresh(); });
}

QCoro::Task<> AccountUnreadWatcher::refresh(bool isForced)
{
    const QList<AccountEntry> others = m_accounts.others();
    if (others.isEmpty()) {
        if (!m_counts.isEmpty())
            publish({});
        co_return;
    }
    const milliseconds now = Clock::current().elapsed();
    if (m_running.isCurrent() || (!isForced && m_startedAt && now - *m_startedAt < shortestPause))
        co_return;
    const Turn stay = m_running = m_stays.current();
    m_startedAt = now;
    m_learnt.clear();
    std::vector<QCoro::Task<>> questions;
    for (const AccountEntry &account : others)
        questions.push_back(fetch(account));
    for (QCoro::Task<> &question : questions)
        co_await question;
    if (!stay.isCurrent())
        co_return;
    m_running = {};
    Counts counts;
    for (const AccountEntry &account : others) {
        if (m_learnt.contains(account.slot) || m_counts.contains(account.slot))
            counts.insert(account.slot, m_learnt.value(account.slot, m_counts.value(account.slot)));
    }
    const Counts known = m_counts;
    publish(counts);
    for (auto count = counts.cbegin(); count != counts.cend(); ++count) {
        if (known.value(count.key(), *count) != *count)
            emit recounted(count.key(), known[count.key()], *count);
    }
}

QCoro::Task<> AccountUnreadWatcher::fetch(AccountEntry account)
{
    const Turn stay = m_stays.current();
    const auto count = co_await m_unread.fetch(account);
    if (stay.isCurrent() && count)
        m_learnt.insert(account.slot, *count);
}

void AccountUnreadWatcher::noteIncoming(int slot)
{
    if (m_learnt.contains(slot))                    // the refresh that runs has asked before
        ++m_learnt[slot];
    Counts counts = m_counts;
    ++counts[slot];
    publish(counts);
}

void AccountUnreadWatcher::reset()
{
    m_stays.next();
    m_startedAt.reset();
    publish({});
}

void AccountUnreadWatcher::publish(const Counts &counts)
{
    m_counts = counts;
    emit changed();
}
