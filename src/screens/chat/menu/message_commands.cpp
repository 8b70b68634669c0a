/*
 * Offers and carries out what can be done with a message. menuOf() builds the menu and run() acts
 * on the item chosen from it, either directly, through the messages or the file commands, or by a
 * signal that leaves the rest to the views, as with deleting and reporting. Their answers come
 * back through remove() and report(). Reactions and reports go to the service in coroutines that
 * can outlast the chat, so these take what they need before they first wait and check afterwards
 * whether the result still matters here.
 */
#include "message_commands.h"

#include "l10n/texts.h"
#include "providers/account/auth_provider.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/messages/pinned_messages_provider.h"
#include "providers/chat/messages/reaction_state.h"
#include "providers/location/live_location_provider.h"
#include "providers/location/locations.h"
#include "providers/session_providers.h"
#include "providers/voice/voice_recorders.h"
#include "screens/chat/bubble/bubble_contents.h"
#include "screens/chat/bubble/message_row_item.h"
#include "services/chat/chat_service.h"
#include "services/transport/api_service.h"
#include "services/voice/transcript_service.h"
#include "utils/background.h"
#include "utils/debug_log_service.h"

#include <QPointer>

using namespace std::chrono_literals;

MessageCommands::MessageCommands(SessionProviders &providers, AppToast &toast, const Texts &texts, ConversationMessages &messages,
                                 qint64 chatId)
    : m_providers(providers), m_toast(toast), m_texts(texts), m_messages(messages), m_chatId(chatId),
      m_readers(providers.chat), m_files(providers, toast, texts), m_stickers(providers, toast, texts)
{
}

QVariantList MessageCommands::menuOf(const MessagePtr &message, bool isLifted)
{
    const bool isPinned = m_providers.pinnedMessages.isPinned(m_chatId, message->id);
    const Language language = m_texts.isRussian() ? Language::Russian : Language::English;
    const bool hasTranscript = m_providers.transcripts.of(message->id).hasText();
    const MessageSurroundings around = m_messages.around(*message);
    // The menu is built from a copy that bears the album's caption, so that any part of an album
    // is offered what goes with its text.
    Message whole = *message;
    whole.text = captioned(*message, around.album).text;
    const bool canStopSharing = isLifted && isSharingLive(*message);
    QSet<MessageMenuItem::Action> offered = supportedActions();
    if (m_providers.voiceRecorders.of(m_chatId)->isOpen())              // a recording has the field's place
        offered.remove(MessageMenuItem::Edit);
    QVariantList items;
    for (const MessageMenuItem &item : messageMenu(whole, around, isPinned, language, offered, hasTranscript, canStopSharing)) {
        items.append(QVariant::fromValue(item));
        // Loading starts as soon as the menu offers the readers, not when they are chosen.
        if (item.action == MessageMenuItem::ShowReaders)
            inBackground(m_readers.load(m_chatId, message->id));
    }
    return items;
}

void MessageCommands::run(const MessageMenuItem &item, const MessagePtr &message, MessageRowItem *row)
{
    // Taken anew, since the surroundings may have changed while the menu was open. That is why
    // removal from the group is checked again below.
    const MessageSurroundings around = m_messages.around(*message);
    const bool isRemoved = around.isRemoved;                            // from the group: little can be done there
    switch (item.action) {
    case MessageMenuItem::ShowReaders:
        emit readersWanted();                                           // who also appear there as they are learnt
        break;
    case MessageMenuItem::SendAgain:
        m_messages.retry(message->id);
        break;
    case MessageMenuItem::Answer:
        if (!isRemoved)
            emit m_messages.answerWanted(message);
        break;
    case MessageMenuItem::Pin:
    // Both send the same toggle, whichever of them was offered.
    case MessageMenuItem::Unpin:
        emit m_messages.pinToggleWanted(message);
        break;
    case MessageMenuItem::StopSharing:
        inBackground(m_providers.locations.live.stopShare(message->id));
        break;
    case MessageMenuItem::Edit:
        // The caption may belong to another part of the album, so what goes to be edited is
        // captioned()'s message and not the pressed one.
        emit m_messages.editWanted(std::make_shared<const Message>(captioned(*message, around.album)));
        break;
    case MessageMenuItem::Copy:
        copy(captioned(*message, around.album), row);
        break;
    case MessageMenuItem::Forward:
        if (!isRemoved)
            m_messages.forwardTo(message->id);
        break;
    case MessageMenuItem::CopyMedia:
        copyPictures(*message);
        break;
    case MessageMenuItem::Share:
        m_files.share(*message, around.album);
        break;
    case MessageMenuItem::Save:
        m_files.save(*message, around.album);
        break;
    case MessageMenuItem::Open:
        m_files.openFirst(*message, around.album);
        break;
    case MessageMenuItem::Report:
        emit reportWanted();
        break;
    case MessageMenuItem::Delete:
        if (!isRemoved)
            emit deletionWanted();
        break;
    case MessageMenuItem::Select:
        // Selecting starts with all siblings, so an album is selected as a whole.
        if (!isRemoved)
            m_messages.selection().begin(m_messages.siblings(message->id));
        break;
    default:
        break;
    }
}

bool MessageCommands::isSharingLive(const Message &message) const
{
    const auto known = m_providers.locations.live.of(message.id);
    return std::ranges::any_of(message.attachments, [&](const Attachment &file) {
        // What the live provider knows goes before what the message says: if it knows that the
        // sharing has ended, the answer is false even while the attachment still counts as live.
        return file.isLocation() && file.live && (known ? known->isLiveNow() : file.isLiveNow());
    });
}

void MessageCommands::copyPictures(const Message &message)
{
    m_files.copyPictures(message, m_messages.around(message).album);
}

void MessageCommands::copy(const Message &message, MessageRowItem *row)
{
    // Without text, a transcript is copied if there is one, and otherwise the pictures. Only the
    // transcript gets its toast here.
    if (message.text.isEmpty()) {
        if (const Transcript transcript = m_providers.transcripts.of(message.id); transcript.hasText()) {
            emit copyWanted(transcript.text.trimmed());
            m_toast.show(fixedText<"transcriptCopied">());
        } else {
            copyPictures(message);
        }
        return;
    }
    // The row copies for itself only if it shows this message or a sibling of it. If it is gone or
    // shows something else, the whole text goes out by signal.
    if (row && m_messages.siblings(message.id).contains(row->message()->id))
        row->copy();
    else
        emit copyWanted(message.text);
    m_toast.show(m_texts.get<"copied">());
}

// Reactions

void MessageCommands::react(const MessagePtr &message, const QString &emoji)
{
    if (m_messages.around(*message).isRemoved)
        return;
    inBackground(toggleReaction(message->id, emoji));
}

void MessageCommands::logFlight(const MessagePtr &message, const QRectF &from, const QPointF &to) const
{
    DebugLogService::chat(QStringLiteral("reaction flight msg=%1 from=%2,%3 %4x%5 to=%6,%7")
                              .arg(message->id).arg(from.x()).arg(from.y()).arg(from.width()).arg(from.height()).arg(to.x()).arg(to.y()));
}

// The emoji is taken by value, as a reference could dangle once the coroutine has been suspended
// and its caller has returned.
QCoro::Task<> MessageCommands::toggleReaction(qint64 messageId, QString emoji)
{
    SessionProviders &providers = m_providers;              // it goes on when the chat is closed
    // Both turns are taken before the wait, to be compared with what is current after it.
    const Turn life = m_life.current(), session = providers.chat.session().generation.current();
    const std::optional<User> &me = providers.auth.user();
    // Copied out now, because the user may be another one, or none, by the time the service
    // answers.
    const QString avatar = me ? me->fullAvatarUrl() : QString(), name = me ? me->name : QString();
    const bool isSet = co_await providers.chat.reactions().toggleReaction(messageId, emoji, avatar, name);
    // m_messages is reached through this object, so it is touched only if the session and this
    // object's turn are both still current.
    if (isSet && session.isCurrent() && life.isCurrent())
        co_await m_messages.reactions()->noteOwn(messageId);
}

// Deleting

DeletionChoice MessageCommands::deletionOf(const MessagePtr &message) const
{
    const ChatPtr chat = m_messages.chat();
    // The siblings are counted as photos: a message in an album of four gives 4.
    return DeletionChoice::of(*message, *chat, m_providers.chat.session().currentUserId, int(m_messages.siblings(message->id).size()));
}

bool MessageCommands::isMine(qint64 messageId) const
{
    const MessagePtr message = m_messages.find(messageId);
    // A message that isn't found counts as someone else's.
    return message && m_providers.chat.session().currentUserId == message->userId;
}

bool MessageCommands::canDelete(qint64 messageId) const
{
    const MessagePtr message = m_messages.find(messageId);
    return message && !m_messages.around(*message).isRemoved;
}

void MessageCommands::askToDelete(qint64 messageId)
{
    // canDelete() has already found the message, so the signal doesn't carry a null one.
    if (canDelete(messageId))
        emit deletionWantedOf(m_messages.find(messageId));
}

void MessageCommands::remove(const MessagePtr &message, bool forEveryone)
{
    // Passes on all siblings, so choosing one part of an album deletes the whole of it.
    m_messages.deletion()->removeOne(m_messages.siblings(message->id), forEveryone);
}

// Reporting

void MessageCommands::report(const MessagePtr &message, const QString &reason)
{
    inBackground(sendReport(message->id, reason));
}

QCoro::Task<> MessageCommands::sendReport(qint64 messageId, QString reason)
{
    const Turn session = m_providers.chat.session().generation.current();       // the chat may have been left
    const QPointer<AppToast> toast = &m_toast;
    // The texts are fetched before the wait and the toast is held by a QPointer, so nothing after
    // the wait has to go through this object.
    const QString sent = m_texts.get<"reportSent">(), refusal = m_texts.get<"couldNotReport">();
    bool isSent = false;
    try {
        co_await m_providers.chatService.reportMessage(messageId, reason);
        isSent = true;
    } catch (const std::exception &error) {
        // A refusal is logged at once, and so leaves a trace even when the check below keeps the
        // toast from showing.
        qWarning("the report on message %lld was refused: %s", static_cast<long long>(messageId), error.what());
    }
    // After a change of session or without a toast, nobody is left to be told.
    if (!session.isCurrent() || !toast)
        co_return;
    if (isSent)
        toast->tell(sent);
    else
        toast->tell(refusal, true);
}
