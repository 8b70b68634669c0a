/*
 * Runs actions at once or, after hold() was given a naming function, queues them by lane until
 * letOneGo() runs them singly.
 */
#include "traffic.h"

namespace standin {

void Traffic::pass(const QString &lane, std::function<void()> action)
{
    if (m_nameOfPort)
        m_lanes[lane].push_back(std::move(action));
    else
        action();
}

void Traffic::hold(NameOfPort nameOfPort)
{
    m_nameOfPort = std::move(nameOfPort);
}

bool Traffic::letOneGo(const std::function<int(int)> &choose)
{
    if (m_lanes.empty())
        return false;
    // `choose` must return an index below the number it gets: 0 to 2 for three lanes.
    const auto lane = std::next(m_lanes.begin(), choose(int(m_lanes.size())));
    // Taken out, and an emptied lane erased, before it runs, so the action may itself call pass().
    const auto action = std::move(lane->second.front());
    lane->second.pop_front();
    if (lane->second.empty())
        m_lanes.erase(lane);
    action();
    return true;
}

}
