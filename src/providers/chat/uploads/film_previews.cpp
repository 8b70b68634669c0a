#include "film_previews.h"

#include "media_uploads.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/chat_provider.h"
#include "services/media/file_facts.h"
#include "services/media/media_tools.h"

QCoro::Task<> FilmPreviews::find(UploadTaskPtr task)
{
    if (!FileFacts::isFilm(task->filePath) || !task->localPreviewPath.isEmpty())
        co_return;
    const Turn account = m_parts.session.generation.current();
    const auto isWanted = [&] { return account.isCurrent() && !task->cancelled && !task->hasArrived; };
    const Turnstile::Pass place = co_await m_places.enter();
    if (!isWanted())
        co_return;
    const QString path = co_await m_parts.services.mediaTools.extractThumbnail(task->filePath, false);
    if (path.isEmpty())
        co_return;                          // it is sent without
    const FileFacts picture = co_await FileFacts::of(path);
    if (picture.picture.isEmpty() || !isWanted())
        co_return;
    const QSize size = picture.picture;
    task->originalWidth = size.width();
    task->originalHeight = size.height();
    task->localPreviewPath = path;
    m_parts.uploads.persist(*task);
    m_parts.messages.updateMessageInBothCaches(task->chatId, task->tempMessageId, [path, size](Message message) {
        for (Attachment &film : message.attachments) {
            film.width = size.width();
            film.height = size.height();
            film.localPreviewPath = path;
        }
        return message;
    });
    m_parts.notify();
}
