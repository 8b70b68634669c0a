/*
 * Shows what has been shared in one chat: a preview of up to three media, and the counts of media,
 * audio and files. start() makes a SharedAttachments for the chat, whose signals lead to
 * refresh(), and open() shows the media in a gallery. An id set before the component is complete
 * is just stored until then.
 */
#include "shared_in_chat.h"

#include "providers/chat/shared/shared_attachments.h"
#include "providers/session_providers.h"
#include "shared_media_actions.h"
#include "utils/background.h"
#include "widgets/engine/engine_object.h"

static constexpr int previewed = 3;

void SharedInChat::setChatId(qint64 chatId)
{
    if (std::exchange(m_chatId, chatId) != chatId && m_isComplete)
        start();
}

void SharedInChat::componentComplete()
{
    m_isComplete = true;
    start();
}

void SharedInChat::start()
{
    // open() hands the shared object on, so it can outlive this pointer; once disconnected, it no
    // longer causes a refresh here.
    if (const auto earlier = std::exchange(m_attachments, nullptr))
        earlier->disconnect(this);
    if (m_chatId != 0) {
        SessionProviders &providers = *engineObject<SessionProviders>(qmlEngine(this));
        const SharedAttachments::Sources sources{providers.chat, providers.chatService, providers.stack};
        m_attachments = std::make_shared<SharedAttachments>(sources, m_chatId);
        connect(m_attachments.get(), &SharedAttachments::changed, this, &SharedInChat::refresh);
        connect(m_attachments.get(), &SharedAttachments::mediaAppended, this, &SharedInChat::refresh);
        m_attachments->start();
    }
    refresh();
}

void SharedInChat::refresh()
{
    const SharedAttachments *shared = m_attachments.get();
    // A list with something in it counts as at least 1, even while `count` is 0; an empty list
    // gives 0 whatever `count` says.
    const auto shown = [](const QList<Attachment> &list, qint64 count) { return list.isEmpty() ? 0 : std::max<qint64>(count, 1); };
    m_preview.setFiles(shared ? shared->media().mid(0, previewed) : QList<Attachment>());
    m_mediaCount = shared ? shown(shared->media(), shared->mediaCount()) : 0;
    m_audioCount = shared ? shown(shared->audio(), shared->audioCount()) : 0;
    m_fileCount = shared ? shown(shared->files(), shared->fileCount()) : 0;
    emit changed();
}

void SharedInChat::open(qint64 attachmentId)
{
    // The preview is the beginning of media(), so a row in it is also the index in the full list.
    if (const int row = m_preview.rowOf(attachmentId); row >= 0)
        inBackground(SharedMediaActions(qmlEngine(this), m_attachments).showGallery(m_attachments->media(), row));
}
