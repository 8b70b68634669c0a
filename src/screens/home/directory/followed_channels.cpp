/*
 * Keeps the set of followed channels as the user last chose it, and brings the service into line
 * with one request per channel at a time. A choice made during a request only flips the local id;
 * the running loop notices the difference afterwards and sends the next request. learn() merges
 * fetched lists into the same state without undoing newer choices.
 */
#include "followed_channels.h"

#include "services/news/news_service.h"
#include "services/transport/refusal.h"

#include <QDebug>

void FollowedChannels::learn(const QList<NewsChannel> &channels, int asked)
{
    for (const NewsChannel &channel : channels) {
        // A list asked for at moment 3 can't overrule a change that ended as number 4. A channel
        // never changed here counts as 0 and always learns.
        const bool isOlder = m_state->underWay.contains(channel.id) || m_state->changedAt.value(channel.id) > asked;
        if (isOlder)
            continue;
        if (channel.isSubscribed)
            m_state->ids.insert(channel.id);
        else
            m_state->ids.remove(channel.id);
    }
}

QCoro::Task<std::optional<FollowedChannels::Outcome>> FollowedChannels::toggle(NewsService &news, qint64 channelId)
{
    // The coroutine holds the shared state instead of this object, and so can outlive it.
    return change(m_state, news, channelId);
}

QCoro::Task<std::optional<FollowedChannels::Outcome>> FollowedChannels::change(std::shared_ptr<State> state, NewsService &news, qint64 channelId)
{
    Outcome outcome{.isFollowed = state->ids.contains(channelId)};
    if (!state->ids.remove(channelId))
        state->ids.insert(channelId);
    if (state->underWay.contains(channelId))
        co_return std::nullopt;
    state->underWay.insert(channelId);
    bool isRepeated = false;
    // Followed and then left during the first request: that request succeeds, isFollowed becomes
    // true, the id is missing, and the loop sends the opposite request.
    while (state->ids.contains(channelId) != outcome.isFollowed && !outcome.isRefused) {
        try {
            co_await news.subscribe(channelId, !outcome.isFollowed);
            outcome.isFollowed = !outcome.isFollowed;
            outcome.isChanged = true;
            isRepeated = false;
        } catch (const AccountSwitchedException &) {        // it was this account's wish, not the next one's
            state->underWay.remove(channelId);
            co_return std::nullopt;
        } catch (const std::exception &error) {
            qWarning("[News] subscription error: %s", error.what());
            const std::exception_ptr failure = std::current_exception();
            // Allows one repetition in a row; a success resets it. The loop's condition is tested
            // again first, so nothing is repeated if the user has gone back on the choice.
            if (!refusalStatus(failure) && mayBeDone(failure) && !std::exchange(isRepeated, true))
                continue;                                   // only the answer may have been lost; twice does no harm
            outcome.isRefused = state->ids.contains(channelId) != outcome.isFollowed;      // else it was taken back meanwhile
        }
    }
    state->underWay.remove(channelId);
    // Numbered only now, at the end: until here underWay keeps learn() away from the channel.
    state->changedAt[channelId] = ++state->changes;
    // Flips the id back, so that the set again agrees with what the service holds.
    if (outcome.isRefused && !state->ids.remove(channelId))
        state->ids.insert(channelId);
    co_return std::optional(outcome);
}
