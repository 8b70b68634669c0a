#pragma once

#include "chat_draft.h"

#include <QHash>

struct ChatParts;

// A place in a conversation that is still the same when newer messages have come: how far the middle of a message is
// above the list's lower edge.
struct ScrollPlace
{
    qint64 messageId = 0;
    double aboveLine = 0;
};

// What was being written in each chat, and where the user was reading.
class ChatMemory
{
public:
    explicit ChatMemory(ChatParts &parts) : m_parts(parts) {}

    // `waiting` was put aside for the draft, the latest last.
    void saveDraft(qint64 chatId, const ChatDraft &draft, const QList<ChatDraft> &waiting = {});
    ChatDraft getDraft(qint64 chatId) const;                        // empty without one
    QList<ChatDraft> getWaitingDrafts(qint64 chatId) const;
    void noteDeleted(qint64 chatId, qint64 messageId);
    void keepRefusedEdit(qint64 chatId, qint64 messageId, const EncodedText &text);
    QList<qint64> takeRefusals(qint64 chatId);                      // messages of which the user hasn't heard it yet
    std::optional<EncodedText> takeRefusedEdit(qint64 messageId);   // once: the user goes on with it
    QList<EncodedText> takeLostEdits(qint64 chatId);                // likewise; their messages are gone
    void keepStoryAnswer(qint64 authorId, const EncodedText &text); // being written to their stories; an empty one is forgotten
    EncodedText getStoryAnswer(qint64 authorId) const;
    void saveScrollPosition(qint64 chatId, double offset, const ScrollPlace &place = {});
    std::optional<double> getSavedScrollPosition(qint64 chatId) const;
    std::optional<ScrollPlace> savedScrollPlace(qint64 chatId) const;

    void forgetNobody() { m_accounts.remove(0); }                   // what a screen put away after the logout
    void forgetAccount();                                           // at a logout: all that was written
    void reset() { m_scrollPositions.clear(); }

private:
    // Two accounts of this machine may be in the same chat, so these are kept for each user.
    struct Account
    {
        QHash<qint64, QList<ChatDraft>> drafts;                     // by chat; the first is in the field
        QHash<qint64, EncodedText> refusedEdits;                    // by message
        QHash<qint64, QList<qint64>> refusals;                      // by chat
        QHash<qint64, QList<EncodedText>> lostEdits;                // by chat
        QHash<qint64, EncodedText> storyAnswers;                    // by author
    };
    Account &account();                                             // the session's owner's
    Account account() const;

    ChatParts &m_parts;
    QHash<qint64, Account> m_accounts;
    struct ScrollPosition
    {
        double offset;
        ScrollPlace place;
    };
    QHash<qint64, ScrollPosition> m_scrollPositions;                // absent = at the newest end
};
