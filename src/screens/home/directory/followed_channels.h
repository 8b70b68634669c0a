#pragma once

#include "models/news_channel.h"

#include <QCoroTask>
#include <QHash>
#include <QSet>

#include <memory>

class NewsService;

// The channels that the user follows. A change is seen at once; the service hears of one after the other, so that it
// ends with the one that was chosen last.
class FollowedChannels
{
public:
    // What came of a change, and of those that were chosen while it was on its way.
    struct Outcome
    {
        bool isFollowed = false;
        bool isChanged = false;                             // at the service, at least for a while
        bool isRefused = false;                             // the last of them
    };

    const QSet<qint64> &ids() const { return m_state->ids; }
    int moment() const { return m_state->changes; }         // for learn(): when the service was asked
    void learn(const QList<NewsChannel> &channels, int asked);          // what was changed here since then stays

    // None when an earlier change of the channel is on its way, which goes on with this, and when the account was switched.
    QCoro::Task<std::optional<Outcome>> toggle(NewsService &news, qint64 channelId);

private:
    struct State
    {
        QSet<qint64> ids;
        QSet<qint64> underWay;
        QHash<qint64, int> changedAt;
        int changes = 0;
    };

    static QCoro::Task<std::optional<Outcome>> change(std::shared_ptr<State> state, NewsService &news, qint64 channelId);

    std::shared_ptr<State> m_state = std::make_shared<State>();         // a change goes on when the screen is closed
};
