#include "shared_list.h"

#include "providers/account/security_provider.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/people/nickname_provider.h"
#include "providers/chat/shared/shared_attachments.h"
#include "providers/media/audio_provider.h"
#include "providers/session_providers.h"
#include "widgets/engine/engine_object.h"

SessionProviders &SharedList::providers() const
{
    return *engineObject<SessionProviders>(qmlEngine(this));
}

void SharedList::setSource(SharedInChat *source)
{
    if (m_shared || !source || !source->attachments())
        return;
    m_source = source;
    m_shared = source->attachments();
    connect(m_shared.get(), &SharedAttachments::removed, this, &SharedList::forget);
    connect(m_shared.get(), &SharedAttachments::changed, this, &SharedList::follow);
    connect(m_shared.get(), &SharedAttachments::mediaAppended, this, &SharedList::followOlderMedia);
    connect(m_shared.get(), &SharedAttachments::removed, this, &SharedList::followChat);
    connect(&providers().security, &SecurityProvider::changed, this, &SharedList::followChat);
    follow();
    emit sourceChanged();
}

void SharedList::followChat()
{
    const qint64 chatId = m_shared->chatId();
    const bool isClosed = providers().security.isChatLocked(chatId) || !providers().chat.list().getChat(chatId);
    if (std::exchange(m_isClosed, isClosed) != isClosed)
        emit closedChanged();
}

void SharedFileRows::follow()
{
    m_rows.setFiles(m_shared->files());
}

void SharedSoundRows::follow()
{
    m_rows.setFiles(m_shared->audio());
}

void SharedSoundRows::play(qint64 attachmentId)
{
    const int row = m_rows.rowOf(attachmentId);
    if (row < 0)
        return;
    AudioProvider::Item item{.file = *m_rows.at(row), .chatId = m_shared->chatId()};
    if (const auto message = m_shared->messageOf(attachmentId)) {
        item.senderName = providers().nicknames.displayName(message->userId, message->user ? message->user->name : QString());
        item.writtenAt = message->createdAt;
        item.messageId = message->id;
    }
    providers().audio.play(item);
}
