#include "media_shapes.h"

#include "platform/picture_file.h"
#include "utils/debug_log_service.h"

static QSize measure(const QString &path)
{
    const auto picture = openPicture(path, {64, 64});
    return picture ? uprightSize(*picture) : QSize();
}

void MediaShapes::prefetch(const MessageList &messages)
{
    constexpr qsizetype newest = 12;
    for (const MessagePtr &message : messages.last(std::min(newest, messages.size()))) {
        for (const Attachment &file : message->attachments)
            learnOf(file);
    }
}

void MediaShapes::learnOf(const Attachment &file)
{
    if (file.isVideo() && !file.thumbnail.isEmpty())
        learn(file.path.isEmpty() ? file.thumbnailUrl() : file.cacheKey(),
              {.url = file.thumbnailUrl(), .key = file.thumbnailCacheKey(), .isForView = true});
    else if (file.isImage() && !file.path.isEmpty())
        learn(file.cacheKey(), {.url = file.fullUrl(), .key = file.cacheKey(), .isForView = true});
}

QCoro::Task<> MediaShapes::learn(QString key, MediaRequest picture)
{
    if (m_dimsInFlight.contains(key) || m_dims.get(key))
        co_return;
    const Turn life = m_life.current();
    m_dimsInFlight.insert(key);
    QSize size;
    try {
        const QString path = co_await m_cache.getFile(picture);
        if (!life.isCurrent())
            co_return;
        auto measured = m_worker.run([path] { return measure(path); });
        size = co_await measured;
    } catch (const std::exception &failure) {
        DebugLogService::chat(QStringLiteral("the shape of a picture is not known: ") + QString::fromUtf8(failure.what()));
    }
    if (!life.isCurrent())
        co_return;
    m_dimsInFlight.remove(key);
    if (!size.isEmpty())
        m_dims.put(key, double(size.width()) / size.height());
}
