#include "conversation_messages.h"

#include "l10n/texts.h"
#include "official_text.h"
#include "providers/account/auth_provider.h"
#include "providers/account/security_provider.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/album.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/messages/pinned_messages_provider.h"
#include "providers/chat/people/nickname_provider.h"
#include "providers/chat/sending/message_actions.h"
#include "providers/chat/sending/temp_reconciler.h"
#include "providers/chat/uploads/media_uploads.h"
#include "providers/media/audio_provider.h"
#include "providers/media/media_shapes.h"
#include "providers/session_providers.h"
#include "screens/chat/links/link_visits.h"
#include "screens/chat/list/conversation_list.h"
#include "screens/chat/menu/message_commands.h"
#include "utils/background.h"

using namespace Qt::StringLiterals;

namespace {

bool isSameDay(const Message &one, const Message &other)
{
    return one.createdAt.toLocalTime().date() == other.createdAt.toLocalTime().date();
}

bool continues(const Message &newer, const Message &message)
{
    return newer.userId == message.userId && !newer.isSystem() && isSameDay(newer, message);
}

} // namespace

ConversationMessages::ConversationMessages(SessionProviders &providers, AppToast &toast, const Texts &texts,
                                           ConversationList &list, const Chat &opened, QObject *parent)
    : QObject(parent), m_providers(providers), m_toast(toast), m_texts(texts), m_list(list),
      m_opened(std::make_shared<const Chat>(opened)), m_frames(providers.mediaDims), m_selected(providers, texts, list, *this),
      m_cursor(list, *this), m_deletion(providers, toast, texts, list, opened.id), m_reactions(providers, list, opened.id),
      m_door(providers, toast, texts),
      m_commands(std::make_unique<MessageCommands>(providers, toast, texts, *this, opened.id)),
      m_visits(std::make_unique<LinkVisits>(providers, toast, texts, m_door))
{
    index();
    connect(&m_door, &ChatDoor::opened, this, &ConversationMessages::chatOpened);
    connect(&list, &ConversationList::replaced, this, &ConversationMessages::index);      // before the rows ask
    connect(&list, &ConversationList::shown, this, &ConversationMessages::changed);
    connect(&m_selection, &MessageSelection::changed, this, &ConversationMessages::changed);
    connect(&m_reactions, &FreshReactions::markedChanged, this, &ConversationMessages::changed);
    connect(&providers.chat, &ChatProvider::changed, this, &ConversationMessages::changed);
    connect(&providers.nicknames, &NicknameProvider::changed, this, &ConversationMessages::changed);
    connect(&texts, &Texts::changed, this, &ConversationMessages::languageChanged);
    connect(&providers.security, &SecurityProvider::changed, this, [this] {
        if (!m_providers.security.isChatLocked(m_opened->id))
            return;
        m_viewedUrl.clear();
        emit viewedUrlChanged();                            // the viewer closes: it would lie over the chat's lock
    });
}

ConversationMessages::~ConversationMessages() = default;

void ConversationMessages::index()
{
    const MessageList &messages = m_list.displayed().messages();
    m_places.clear();
    m_places.reserve(messages.size());
    for (qsizetype i = 0; i < messages.size(); ++i)
        m_places.insert(messages[i]->id, i);
    m_albums = albumsAmong(messages);
}

ChatPtr ConversationMessages::chat() const
{
    const ChatPtr current = m_providers.chat.list().getChat(m_opened->id);
    return current ? current : m_opened;
}

MessagePtr ConversationMessages::find(qint64 messageId) const
{
    return m_list.find(messageId);
}

bool ConversationMessages::isMine(const Message &message) const
{
    return m_providers.chat.session().currentUserId == message.userId;
}

MessageSurroundings ConversationMessages::around(const Message &message) const
{
    const ChatPtr chat = this->chat();
    const MessageList &messages = m_list.displayed().messages();
    MessageSurroundings around;
    around.myUserId = m_providers.chat.session().currentUserId;
    around.isGroup = chat->isGroup();
    around.isChannel = chat->isChannel();
    around.isRemoved = chat->isRemovedFromGroup;
    around.showsRead = m_opened->contactStatus.isEmpty() || m_opened->contactStatus == "accepted"_L1;
    if (const qsizetype place = m_places.value(message.id, -1); place >= 0) {
        const MessageList album = m_albums.value(message.id);
        around.isLastInRun = place + 1 == messages.size() || !continues(*messages[place + 1], message);
        around.isHidden = !album.isEmpty() && album.first()->id != message.id;
        if (!around.isHidden)
            around.album = album;
        around.beginsDay = place == 0 || !isSameDay(*messages[place - 1], message);
    }
    if (message.replyTo)
        around.quoted = m_providers.chat.messages().findLoadedMessage(message.chatId, message.replyTo->id);
    if (message.replyTo && isMine(*message.replyTo) && m_providers.auth.user())
        around.quotedName = m_providers.auth.user()->name;
    if (chat->isGroup() && !isMine(message))
        takeSender(around, message, *chat);
    around.chatHandle = chat->zid;
    around.isOfficial = !isMine(message) && isFromOfficial(message, chat.get());
    around.isQuoteOfficial = message.replyTo && isFromOfficial(*message.replyTo, chat.get());
    if (!message.reactions.isEmpty())
        around.reactingAvatars = reactingAvatars(message, *chat);
    around.hasFreshReaction = m_reactions.isMarked(message.id);
    around.hasFreshOwnReaction = m_reactions.isOwn(message.id);
    around.isSelecting = m_selection.isActive() && !around.isRemoved;
    around.isSelected = around.isSelecting && m_selection.contains(siblings(message.id));
    if (around.isSelecting) {
        for (const MessagePtr &member : around.album) {
            if (m_selection.contains({member->id}))
                around.selectedOfAlbum.insert(member->id);
        }
    }
    around.textScale = m_textScale;
    around.textParts = m_textParts.value(message.id, 1);
    const auto isHit = [this](const MessagePtr &part) { return part->id == m_currentHit; };
    around.search = {m_query, message.id == m_currentHit || std::any_of(around.album.begin(), around.album.end(), isHit)};
    return around;
}

QVariantList ConversationMessages::albumOf(qint64 messageId) const
{
    const QList<qint64> ids = siblings(messageId);
    return {ids.begin(), ids.end()};
}

QList<qint64> ConversationMessages::siblings(qint64 messageId) const
{
    const auto album = m_albums.constFind(messageId);
    if (album == m_albums.cend())
        return {messageId};
    QList<qint64> ids;
    for (const MessagePtr &part : *album)
        ids.append(part->id);
    return ids;
}

bool ConversationMessages::isGone(qint64 messageId) const
{
    ChatProvider &chats = m_providers.chat;
    return chats.messages().isGone(m_opened->id, chats.temps().realIdForTemp(messageId).value_or(messageId));
}

// Every row asks at every change, and a group may have thousands.
const User *ConversationMessages::memberOf(const Chat &chat, qint64 userId) const
{
    if (!m_members.isSharedWith(chat.members)) {
        m_members = chat.members;
        m_memberPlaces.clear();
        for (qsizetype place = 0; place < m_members.size(); ++place)
            m_memberPlaces.insert(m_members.at(place).id, place);
    }
    const auto place = m_memberPlaces.constFind(userId);
    return place == m_memberPlaces.cend() ? nullptr : &m_members.at(*place);
}

// Of those who are only counted, no more than the user's own face is ever shown.
QHash<qint64, QString> ConversationMessages::reactingAvatars(const Message &message, const Chat &chat) const
{
    QHash<qint64, QString> avatars;
    const auto take = [&avatars](const User *person) {
        if (person && !person->avatar.isEmpty())
            avatars.insert(person->id, person->avatar);
    };
    const qint64 myUserId = m_providers.chat.session().currentUserId.value_or(0);
    const std::optional<User> &me = m_providers.auth.user();
    for (const Reaction &reaction : message.reactions) {
        const qint64 userId = reaction.userId == 0 ? myUserId : reaction.userId;
        take(memberOf(chat, userId));
        if (me && me->id == userId)
            take(&*me);                                     // large chats don't come with all their members
    }
    return avatars;
}

void ConversationMessages::takeSender(MessageSurroundings &around, const Message &message, const Chat &chat) const
{
    if (message.user) {
        around.senderName = m_providers.nicknames.displayName(message.user->id, message.user->name);
        around.senderAvatarUrl = message.user->fullAvatarUrl();
    }
    if (chat.creatorId == message.userId)
        around.senderRole = MemberRole::owner;
    else if (const User *member = memberOf(chat, message.userId))
        around.senderRole = member->role;
}

void ConversationMessages::setSearch(const QString &query, qint64 currentHit)
{
    m_query = query.trimmed();
    m_currentHit = m_query.isEmpty() ? 0 : currentHit;
    emit changed();
}

ConversationMessages::Entrance ConversationMessages::takeEntrance(const Message &message)
{
    constexpr qreal near = 300;                             // farther up nobody sees it come
    DisplayedMessages &displayed = m_list.displayed();
    const bool isGliding = displayed.isGliding(message.id);
    const bool appears = displayed.takeAppear(message.id) && !displayed.anchorMessageId() && (!m_list.view() || m_list.view()->offset() <= near);
    const bool isSentHere = displayed.takeSendFlight(message.id);
    Entrance entrance{appears && !isGliding};
    if (isGliding && !isSentHere)
        entrance.fade = Entrance::Alone;
    else if (isMine(message))
        entrance.fade = Entrance::None;
    else if (entrance.appears)
        entrance.fade = Entrance::AsItAppears;
    else if (isGliding)
        entrance.fade = Entrance::Alone;
    return entrance;
}

void ConversationMessages::jumpTo(qint64 messageId)
{
    inBackground(m_list.scrollToMessage(messageId));
}

void ConversationMessages::readOn(qint64 messageId)
{
    m_textParts[messageId] = m_textParts.value(messageId, 1) + 1;
    m_list.view()->letGrow(messageId);
    emit changed();
}

void ConversationMessages::retry(qint64 messageId)
{
    inBackground(m_providers.chat.actions().retryMessage(m_opened->id, messageId));
}

QList<MediaTile> ConversationMessages::pictures() const
{
    QList<MediaTile> pictures;
    for (const MessagePtr &message : m_providers.chat.messages().getMessages(m_opened->id)) {
        for (const Attachment &file : message->attachments) {
            if (file.type == "image"_L1)
                pictures.append(MediaTile::of(*message, file));
        }
    }
    return pictures;
}

void ConversationMessages::learnShape(const Attachment &file)
{
    m_providers.mediaShapes.learnOf(file);
}

UploadTask *ConversationMessages::uploadOf(qint64 messageId) const
{
    return messageId < 0 ? m_providers.chat.uploads().getUploadTask(messageId) : nullptr;
}

void ConversationMessages::playSound(const SoundFile &sound)
{
    m_providers.audio.play({sound.file, m_opened->id, sound.senderName, sound.writtenAt, sound.messageId});
}

void ConversationMessages::retryUpload(qint64 messageId)
{
    inBackground(m_providers.chat.uploads().retryUpload(messageId));
}

void ConversationMessages::cancelUpload(qint64 messageId)
{
    m_providers.chat.uploads().cancelUpload(messageId);
}

void ConversationMessages::openAuthor(qint64 userId)
{
    if (userId <= 0 || userId == m_providers.chat.session().currentUserId || !chat()->isGroup())
        return;
    if (const ChatPtr personal = m_providers.chat.list().getChatByUserId(userId)) {
        m_door.open(personal->id);
        return;
    }
    const QList<User> members = chat()->members;
    if (std::any_of(members.begin(), members.end(), [&](const User &member) { return member.id == userId; }))
        m_door.openWith(userId);
}

void ConversationMessages::openPerson(qint64 userId)
{
    if (const ChatPtr personal = m_providers.chat.list().getChatByUserId(userId))
        m_door.open(personal->id);
}
