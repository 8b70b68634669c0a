#include "chat_memory.h"

#include "message_store.h"
#include "providers/chat/chat_parts.h"

#include <QDebug>

using namespace Qt::Literals::StringLiterals;

void ChatMemory::saveDraft(qint64 chatId, const ChatDraft &draft, const QList<ChatDraft> &waiting)
{
    if (draft.isEmpty() && waiting.isEmpty())
        account().drafts.remove(chatId);
    else
        account().drafts.insert(chatId, QList{draft} + waiting);
}

ChatDraft ChatMemory::getDraft(qint64 chatId) const
{
    return account().drafts.value(chatId).value(0);
}

QList<ChatDraft> ChatMemory::getWaitingDrafts(qint64 chatId) const
{
    return account().drafts.value(chatId).mid(1);
}

void ChatMemory::noteDeleted(qint64 chatId, qint64 messageId)
{
    Account &account = this->account();
    if (account.refusals.value(chatId).contains(messageId) && account.refusedEdits.contains(messageId))
        account.lostEdits[chatId].append(account.refusedEdits.take(messageId));
    const auto drafts = account.drafts.find(chatId);
    if (drafts == account.drafts.end())
        return;
    for (ChatDraft &draft : *drafts)
        draft.noteDeleted(messageId);
}

void ChatMemory::keepRefusedEdit(qint64 chatId, qint64 messageId, const EncodedText &text)
{
    Account &account = this->account();
    account.refusedEdits.insert(messageId, text);
    account.refusals[chatId].append(messageId);
    if (m_parts.messages.isGone(chatId, messageId))
        noteDeleted(chatId, messageId);
}

QList<qint64> ChatMemory::takeRefusals(qint64 chatId)
{
    return account().refusals.take(chatId);
}

std::optional<EncodedText> ChatMemory::takeRefusedEdit(qint64 messageId)
{
    QHash<qint64, EncodedText> &edits = account().refusedEdits;
    return edits.contains(messageId) ? std::optional(edits.take(messageId)) : std::nullopt;
}

QList<EncodedText> ChatMemory::takeLostEdits(qint64 chatId)
{
    return account().lostEdits.take(chatId);
}

EncodedText ChatMemory::getStoryAnswer(qint64 authorId) const
{
    return account().storyAnswers.value(authorId);
}

void ChatMemory::keepStoryAnswer(qint64 authorId, const EncodedText &text)
{
    if (text.text.isEmpty())
        account().storyAnswers.remove(authorId);
    else
        account().storyAnswers.insert(authorId, text);
}

void ChatMemory::saveScrollPosition(qint64 chatId, double offset, const ScrollPlace &place)
{
    const bool isAtBottom = offset < 100;
    if (isAtBottom)
        m_scrollPositions.remove(chatId);
    else
        m_scrollPositions.insert(chatId, {offset, place});
    qDebug().noquote() << u"💾 Saved scroll for chat %1: %2"_s.arg(chatId)
                              .arg(isAtBottom ? u"null (at bottom)"_s : QString::number(offset, 'f', 1));
}

std::optional<double> ChatMemory::getSavedScrollPosition(qint64 chatId) const
{
    const auto found = m_scrollPositions.constFind(chatId);
    return found == m_scrollPositions.cend() ? std::nullopt : std::optional(found->offset);
}

std::optional<ScrollPlace> ChatMemory::savedScrollPlace(qint64 chatId) const
{
    const auto found = m_scrollPositions.constFind(chatId);
    return found == m_scrollPositions.cend() || found->place.messageId == 0 ? std::nullopt : std::optional(found->place);
}

void ChatMemory::forgetAccount()
{
    m_accounts.remove(m_parts.session.owner);
}

ChatMemory::Account &ChatMemory::account()
{
    return m_accounts[m_parts.session.owner];
}

ChatMemory::Account ChatMemory::account() const
{
    return m_accounts.value(m_parts.session.owner);
}
