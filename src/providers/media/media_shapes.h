#pragma once

#include "database/media_dims_cache.h"
#include "providers/chat/messages/message_order.h"
#include "services/media/media_file_cache.h"
#include "utils/turns.h"
#include "utils/worker.h"

#include <QSet>

// Learns how wide and high pictures and videos are before they are seen: their bubbles then have the right size from
// the first moment.
class MediaShapes
{
public:
    MediaShapes(MediaFileCache &cache, MediaDimsCache &dims) : m_cache(cache), m_dims(dims) {}

    void prefetch(const MessageList &messages);     // of the newest ones
    void learnOf(const Attachment &file);
    QCoro::Task<> learn(QString key, MediaRequest picture);     // under this key; does nothing where it is known

private:
    MediaFileCache &m_cache;
    MediaDimsCache &m_dims;
    QSet<QString> m_dimsInFlight;
    Worker m_worker;
    Turns m_life;
};
