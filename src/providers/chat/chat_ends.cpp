#include "chat_ends.h"

#include "chat_notices.h"
#include "chat_parts.h"
#include "chat_provider.h"
#include "list/chat_list.h"
#include "list/read_marks.h"
#include "messages/file_types.h"
#include "messages/message_store.h"
#include "sending/text_sender.h"
#include "sending/unsent_changes.h"
#include "services/transport/web_socket_service.h"
#include "uploads/media_uploads.h"

using namespace Qt::Literals::StringLiterals;

namespace {

enum Told { Nobody, OfTheEnd, OfTheRemoval };           // of groups only; a removal closes the open page at once

struct Way
{
    bool keepsMessages;                                 // stored, for who comes back
    bool withdrawsUnsent;                               // else nothing more is sent, and the bubbles stay as failed
    Told told;
};

constexpr Way ways[] = {
    /* DeletedElsewhere */ {false, true, OfTheEnd},
    /* RemovedByOthers  */ {true, false, OfTheRemoval},
    /* Refused          */ {false, false, OfTheRemoval},
    /* RefusedInOutbox  */ {true, false, OfTheRemoval},
    /* NoLongerListed   */ {true, false, OfTheEnd},
    /* DeletedHere      */ {false, true, Nobody},
    /* LeftHere         */ {true, false, Nobody},
};
static_assert(std::size(ways) == ChatEnds::LeftHere + 1);

} // namespace

void ChatEnds::end(qint64 chatId, End how)
{
    end(chatId, m_parts.list.getChat(chatId), how);
}

void ChatEnds::endUnlisted(const ChatPtr &chat)
{
    end(chat->id, chat, NoLongerListed);
}

void ChatEnds::end(qint64 chatId, const ChatPtr &row, End how)
{
    const Way &way = ways[how];
    const bool isOnlyEmptied = how == NoLongerListed && row && row->isPersonal();      // its page stays open, and may be written on
    const MessageList unsent = m_parts.messages.temporaryMessages(chatId);
    if (!way.keepsMessages)
        m_parts.fileTypes.forgetChat(chatId);
    if (!way.withdrawsUnsent && !isOnlyEmptied) {
        m_parts.uploads.endUploadsOf(chatId);
        m_parts.sender.endTextsOf(chatId);
    }
    removeRow(chatId, row, how);
    m_parts.messages.dropChat(chatId);
    if (way.withdrawsUnsent) {
        m_parts.unsent.withdrawAll(chatId, unsent);
        m_parts.uploads.endUploadsOf(chatId);           // those whose messages weren't loaded
    }
    if (!isOnlyEmptied || m_parts.session.activeChatId != chatId)               // that page is told when the chat is deleted
        m_parts.services.socket.unsubscribeFromChat(chatId);
    tell(chatId, row, how);
    m_parts.notify();
}

void ChatEnds::removeRow(qint64 chatId, const ChatPtr &row, End how)
{
    const bool keepsMessages = ways[how].keepsMessages;
    const ChatPtr listed = m_parts.list.getChat(chatId), latest = listed ? listed : row;        // uploads have ended since
    if (!latest && keepsMessages)
        return;
    if (how != NoLongerListed)              // that is no change of here: a list on its way may bring it back
        m_parts.list.takeOut(chatId);
    m_parts.reads.forget(chatId);
    if (!keepsMessages) {
        m_deleted.insert(chatId);
        m_parts.list.removeStored(chatId);
    } else {
        m_parts.list.storeAsRemoved(latest);
    }
    emit m_parts.notices.nothingNewIn(chatId);
}

void ChatEnds::tell(qint64 chatId, const ChatPtr &row, End how)
{
    const Told told = ways[how].told;
    if (told == OfTheRemoval && m_parts.session.activeChatId == chatId) {
        m_parts.session.activeChatId.reset();
        emit m_parts.notices.activeChatChanged(std::nullopt);
        emit m_parts.provider.removedFromGroup(chatId, row && !row->name.isEmpty() ? row->name : u"Group"_s);
    } else if (told != Nobody && row && row->isGroup() && !m_leaving.contains(chatId)) {
        emit m_parts.provider.groupEnded(chatId, row->name, how == DeletedElsewhere, how == Refused || how == RefusedInOutbox);
    }
}

// A personal chat without any message may only be out of the list.
bool ChatEnds::hasEnded(const Chat &chat, bool wasListed) const
{
    const bool isDeleted = chat.isPersonal() && m_deleted.contains(chat.id);       // a channel may be looked at by anybody
    const bool isGone = isDeleted || (wasListed && (chat.lastMessage || chat.isGroup()));
    return isGone && !m_parts.list.table().contains(chat.id) && !chat.isSelfChat(m_parts.session.currentUserId);
}

void ChatEnds::noteLeaving(qint64 chatId, bool isLeaving)
{
    if (isLeaving)
        m_leaving.insert(chatId);
    else
        m_leaving.remove(chatId);
}

void ChatEnds::reset()
{
    m_deleted.clear();
    m_leaving.clear();
}
