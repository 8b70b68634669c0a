#include "group_actions.h"

#include "accepted_request.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/sending/message_actions.h"
#include "providers/chat/uploads/media_uploads.h"
#include "services/chat/chat_service.h"
#include "services/groups/group_service.h"
#include "services/transport/web_socket_service.h"
#include "utils/debug_log_service.h"

using namespace Qt::Literals::StringLiterals;

QCoro::Task<Chat> GroupActions::createGroupChat(QString name, QList<qint64> userIds)
{
    const Turn session = m_parts.session.generation.current();
    QStringList ids;
    for (const qint64 userId : userIds)
        ids.append(QString::number(userId));
    logChat(u"createGroupChat: name=\"%1\", userIds=[%2]"_s.arg(name, ids.join(", "_L1)));
    try {
        const Chat chat = co_await m_parts.services.groups.createGroupChat(name, userIds);
        logChat(u"createGroupChat OK: chatId=%1"_s.arg(chat.id));
        if (session.isCurrent()) {
            m_parts.list.insertChat(chat);
            m_parts.services.socket.subscribeToChat(chat.id);
            m_parts.notify();
        }
        co_return Chat(chat);
    } catch (const std::exception &error) {
        DebugLogService::error("createGroupChat: "_L1 + QString::fromUtf8(error.what()));
        throw;
    }
}

QCoro::Task<bool> GroupActions::addGroupMembers(qint64 chatId, QList<qint64> userIds)
{
    auto added = isAccepted(m_parts.session, "addGroupMembers", m_parts.services.groups.addMembers(chatId, userIds));
    const bool isDone = co_await added;
    if (isDone)
        co_await m_parts.list.refreshChatInfo(chatId);
    co_return isDone;
}

QCoro::Task<bool> GroupActions::toggleGroupMemberMute(qint64 chatId, qint64 userId)
{
    auto toggled = isAccepted(m_parts.session, "toggleGroupMemberMute", m_parts.services.groups.toggleMemberMute(chatId, userId));
    const bool isDone = co_await toggled;
    if (isDone)
        co_await m_parts.list.refreshChatInfo(chatId);
    co_return isDone;
}

QCoro::Task<bool> GroupActions::removeGroupMember(qint64 chatId, qint64 userId)
{
    auto removed = isAccepted(m_parts.session, "removeGroupMember", m_parts.services.groups.removeMember(chatId, userId));
    const bool isDone = co_await removed;
    if (!isDone)
        co_return false;
    const bool isListed = m_parts.list.patchChat(chatId, [userId](Chat chat) {
        const qsizetype removed = chat.members.removeIf([userId](const User &member) { return member.id == userId; });
        const qsizetype left = chat.membersCount.value_or(0) - removed;         // a large group comes without some of them
        chat.membersCount = int(std::max(left, chat.members.size()));
        return chat;
    });
    if (isListed)
        m_parts.notify();
    co_return true;
}

QCoro::Task<bool> GroupActions::updateGroupChat(qint64 chatId, GroupChange change)
{
    const Turn session = m_parts.session.generation.current();
    std::optional<Chat> updated;
    try {
        GroupService::GroupChange request{change.name, change.description, change.isPublic};
        updated = co_await m_parts.services.groups.updateGroupChat(chatId, request);
    } catch (const std::exception &error) {
        logRefusal("updateGroupChat", error);
    }
    if (!updated || !session.isCurrent())
        co_return false;
    m_parts.list.patchChat(chatId, [&](Chat chat) {
        if (!updated->name.isNull())
            chat.name = updated->name;
        if (!updated->description.isNull())
            chat.description = updated->description;
        else if (change.description)            // the service has none where it is empty
            chat.description = *change.description;
        if (!updated->avatar.isNull())
            chat.avatar = updated->avatar;
        chat.isPublic = change.isPublic.value_or(chat.isPublic);
        return chat;
    });
    m_parts.notify();
    co_return true;
}

QCoro::Task<QString> GroupActions::uploadGroupAvatar(qint64 chatId, QString path)
{
    const Turn session = m_parts.session.generation.current();
    QString url;
    logChat(u"uploadGroupAvatar: chatId=%1, file=%2"_s.arg(QString::number(chatId), path));
    try {
        url = co_await m_parts.services.groups.uploadGroupAvatar(chatId, path);
        logChat("uploadGroupAvatar result: "_L1 + url);
    } catch (const std::exception &error) {
        logRefusal("uploadGroupAvatar", error);
    }
    if (url.isNull() || !session.isCurrent())
        co_return QString(url);
    const bool isListed = m_parts.list.patchChat(chatId, [&url](Chat chat) {
        chat.avatar = url;
        return chat;
    });
    if (isListed)
        m_parts.notify();
    co_return QString(url);
}

void GroupActions::leave(qint64 chatId)
{
    m_parts.uploads.endUploadsOf(chatId);
    m_parts.messages.dropChat(chatId);
    m_parts.services.socket.unsubscribeFromChat(chatId);
    m_parts.notify();
}

QCoro::Task<bool> GroupActions::deleteGroupChat(qint64 chatId)
{
    auto deleted = isAccepted(m_parts.session, "deleteGroupChat", m_parts.services.chats.deleteChat(chatId));
    const bool isDone = co_await deleted;
    if (!isDone)
        co_return false;
    const MessageList unsent = m_parts.messages.temporaryMessages(chatId);
    m_parts.list.eraseChat(chatId);
    leave(chatId);
    m_parts.actions.withdrawAll(chatId, unsent);            // a film would go on its way to nobody
    co_return true;
}

QCoro::Task<bool> GroupActions::leaveGroup(qint64 chatId)
{
    auto left = isAccepted(m_parts.session, "leaveGroup", m_parts.services.groups.leaveGroup(chatId));
    const bool isDone = co_await left;
    if (!isDone)
        co_return false;
    m_parts.list.removeChat(chatId);
    leave(chatId);
    co_return true;
}

void GroupActions::decrementJoinRequests(qint64 chatId)
{
    const ChatPtr chat = m_parts.list.getChat(chatId);
    if (!chat || chat->pendingJoinRequests < 1)
        return;
    m_parts.list.patchChat(chatId, [](Chat chat) {
        --chat.pendingJoinRequests;
        return chat;
    });
    m_parts.notify();
}
