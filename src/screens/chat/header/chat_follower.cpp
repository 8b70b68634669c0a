/*
 * Points at one chat and has the subclass work out its state again whenever something around that
 * chat may have changed. QML calls classBegin(), sets the initial properties, then calls
 * componentComplete(); until then follow() does nothing. After that, four change signals and both
 * setters lead to follow().
 */
#include "chat_follower.h"

#include "l10n/texts.h"
#include "providers/account/security_provider.h"
#include "providers/chat/chat_engine.h"

void ChatFollower::classBegin()
{
    m_services = engineObject<HomeServices>(qmlEngine(this));
    m_texts = engineObject<Texts>(qmlEngine(this));
}

void ChatFollower::componentComplete()
{
    m_isComplete = true;
    connect(&m_services->engine.chats, &ChatProvider::changed, this, &ChatFollower::follow);
    connect(&m_services->engine.nicknames, &NicknameProvider::changed, this, &ChatFollower::follow);
    connect(&m_services->security, &SecurityProvider::changed, this, &ChatFollower::follow);
    connect(m_texts, &Texts::changed, this, &ChatFollower::follow);
    follow();
}

void ChatFollower::setChatId(qint64 chatId)
{
    if (std::exchange(m_chatId, chatId) == chatId)
        return;
    // A record of another chat is dropped so that follow() looks up the new one. If a record and
    // an id both come for chat 7, in either order, the given record stays.
    if (m_record && m_record->id != chatId)
        m_record.reset();
    follow();
    emit chatIdChanged();
}

void ChatFollower::setRecord(const ChatPtr &record)
{
    if (record == m_record)
        return;
    m_record = record;
    m_chatId = record ? record->id : 0;
    follow();
    emit chatIdChanged();
}

ChatPtr ChatFollower::listed() const
{
    return m_services->engine.chats.list().getChat(m_chatId);
}

void ChatFollower::follow()
{
    if (!m_isComplete)
        return;
    // Filled just when empty, so record() keeps the chat as it was opened, while listed() asks the
    // list anew.
    if (!m_record)
        m_record = listed();
    refresh();
}
