#include "shared_media_actions.h"

#include "providers/account/security_provider.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/sending/message_actions.h"
#include "providers/chat/sending/temp_reconciler.h"
#include "providers/chat/shared/shared_attachments.h"
#include "providers/session_providers.h"
#include "screens/chat/menu/deletion_choice.h"
#include "screens/chat/recipients/forwarding.h"
#include "screens/media/gallery/media_gallery.h"
#include "screens/media/media_tile.h"
#include "screens/settings/errand.h"
#include "services/account/account_registry.h"
#include "services/chat/recent_recipients_service.h"
#include "texts/interface_text.h"
#include "utils/background.h"
#include "widgets/pages/navigator.h"

using namespace Qt::StringLiterals;

SharedMediaActions::SharedMediaActions(QQmlEngine *engine, std::shared_ptr<SharedAttachments> shared)
    : m_engine(engine), m_shared(std::move(shared))
{
}

SessionProviders &SharedMediaActions::providers() const
{
    return *engineObject<SessionProviders>(m_engine);
}

QCoro::Task<> SharedMediaActions::showGallery(QList<Attachment> files, int index, std::function<void(qint64)> openInChat) const
{
    const SharedMediaActions actions = *this;
    const std::shared_ptr<SharedAttachments> shared = m_shared;
    for (Attachment &file : files) {
        const auto message = file.localFilePath.isEmpty() ? std::nullopt : shared->messageOf(file.id);
        if (message)
            file = MediaTile::of(*message, file).file;      // without the own one, if that has been overwritten since
    }
    GalleryContent content{.attachments = files, .initialIndex = index, .source = shared};
    const auto close = [closed = content.closed] { Deferred<>(closed).resolve(); };
    content.onDelete = [actions](Attachment file) { return actions.deleteGalleryAttachment(file); };
    content.onForward = [actions](const Attachment &file) { inBackground(actions.forwardAttachments({file})); };
    if (openInChat) {
        content.dateOf = [shared](const Attachment &file) {
            const auto message = shared->messageOf(file.id);
            return message ? std::optional(message->createdAt) : std::nullopt;
        };
        content.onOpenInChat = [shared, close, openInChat](const Attachment &file) {
            if (const auto message = shared->messageOf(file.id)) {
                close();
                openInChat(message->id);
            }
        };
    }
    QObject watch;
    const SecurityProvider &security = providers().security;
    QObject::connect(&security, &SecurityProvider::changed, &watch, [&security, chatId = shared->chatId(), close] {
        if (security.isChatLocked(chatId))
            close();
    });
    co_await MediaGallery::show(*m_engine, content);
}

QList<qint64> SharedMediaActions::messageIdsForAttachments(const QList<Attachment> &files) const
{
    QList<qint64> ids;
    for (const Attachment &file : files) {
        const auto message = m_shared->messageOf(file.id);
        const qint64 id = !message ? 0 : message->id > 0 ? message->id : providers().chat.temps().realIdForTemp(message->id).value_or(0);
        if (id > 0)
            ids.append(id);
    }
    std::sort(ids.begin(), ids.end());
    ids.erase(std::unique(ids.begin(), ids.end()), ids.end());
    return ids;
}

QCoro::Task<bool> SharedMediaActions::forwardAttachments(QList<Attachment> files) const
{
    const Errand errand(m_engine);
    const QList<qint64> messageIds = messageIdsForAttachments(files);
    if (messageIds.isEmpty()) {
        errand.complain(fixedText<"noMessagesOfMedia">());
        co_return true;
    }
    Forwarding &forwarding = *engineObject<Forwarding>(m_engine);
    RecentRecipientsService recents(AccountPrefs(providers().preferences, providers().accounts.scope()));
    const QList<qint64> chatIds = co_await forwarding.pickForwardRecipients(int(messageIds.size()), m_shared->chatId());
    if (chatIds.isEmpty() || !errand.counts())
        co_return true;
    const bool isForwarded = co_await forwarding.forward(messageIds, chatIds);
    if (isForwarded && errand.counts())
        recents.record(chatIds);
    co_return isForwarded;
}

// A refusal is told by whoever tells all others: see RefusalNotices.
QCoro::Task<bool> SharedMediaActions::deleteGalleryAttachment(Attachment file) const
{
    const Errand errand(m_engine);
    const std::shared_ptr<SharedAttachments> shared = m_shared;
    const std::optional<Message> message = shared->messageOf(file.id);
    if (!message) {
        errand.complain(fixedText<"noMessageOfMedium">());
        co_return false;
    }
    ChatProvider &chats = providers().chat;
    AlbumLoss loss;
    loss.add(message->id, shared->albumOf(*message));
    const MediumDeletion question{.isMine = message->userId == chats.session().currentUserId, .loss = loss.label(errand.texts())};
    const QVariantMap properties{{u"question"_s, QVariant::fromValue(question)}};
    engineObject<Navigator>(m_engine)->showPopup(u"DeleteMediumSheet"_s, properties);
    const std::optional<bool> isForAll = co_await question.isForAll;
    if (!isForAll || !errand.counts())
        co_return false;
    const bool isDeleted = co_await chats.actions().deleteMessage(shared->chatId(), message->id, *isForAll);
    if (isDeleted && errand.counts())
        shared->remove(file.id);
    co_return isDeleted;
}
