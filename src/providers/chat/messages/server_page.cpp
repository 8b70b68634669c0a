/*
 * Builds the id range of a page and judges by it which messages are ghosts; an empty page makes
 * none.
 */
#include "server_page.h"

#include "utils/clock.h"

ServerPage::ServerPage(const QList<Message> &messages)
{
    for (const Message &message : messages) {
        if (message.id <= 0)
            continue;
        m_oldestId = m_ids.isEmpty() ? message.id : std::min(m_oldestId, message.id);
        m_newestId = std::max(m_newestId, message.id);
        m_ids.insert(message.id);
    }
    if (messages.size() < size)                 // there are no older ones
        m_oldestId = 0;
}

QDateTime ServerPage::freshSince()
{
    return Clock::current().now().addSecs(-300);
}

bool ServerPage::isGhost(const Message &message) const
{
    // With a full page from 100 to 160, a missing 120 is a ghost, 99 is not, and 161 only once it
    // is over 300 seconds old.
    return !isEmpty() && message.id >= m_oldestId && !contains(message.id)
        && (message.id <= m_newestId || !isFresh(message));
}
