#pragma once

#include "models/message.h"

#include <QSet>

// A chat's newest messages as the service lists them. What the page lacks although it lies in its range was deleted
// elsewhere: a ghost.
class ServerPage
{
public:
    static constexpr int size = 50;

    explicit ServerPage(const QList<Message> &messages);

    bool isEmpty() const { return m_ids.isEmpty(); }
    qint64 newestId() const { return m_newestId; }              // 0 = none
    bool contains(qint64 messageId) const { return m_ids.contains(messageId); }
    // A message that is newer than the page may have come after it was made.
    static bool isFresh(const Message &message) { return message.createdAt >= freshSince(); }
    static QDateTime freshSince();
    bool isGhost(const Message &message) const;                 // unless it has replaced a temporary one just now

private:
    QSet<qint64> m_ids;
    qint64 m_oldestId = 0;
    qint64 m_newestId = 0;
};
