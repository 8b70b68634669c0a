#pragma once

#include "chat_draft.h"
#include "message_store.h"
#include "utils/timer.h"

class AccountPrefs;

// A place in a conversation that is still the same when newer messages have come: how far the middle of a message is
// above the list's lower edge.
struct ScrollPlace
{
    qint64 messageId = 0;
    double aboveLine = 0;
};

// What is remembered of a chat beside its messages: read marks, drafts, scroll offsets, the file types chosen for
// sent files, and other people's public profiles.
class ChatMemory
{
public:
    explicit ChatMemory(ChatParts &parts) : m_parts(parts) {}

    QCoro::Task<> markRead(qint64 chatId);                          // never fails
    void noteSeen(qint64 chatId, qint64 messageId);                 // it came while the user looked at the chat
    void noteShown(qint64 chatId);                                  // a page of it was: the user may look at newer ones now
    QCoro::Task<> tellRead(qint64 chatId);                          // directly; a mark that fails is told again later
    QCoro::Task<> tellReadAgain();                                  // those that have failed, once a list has come
    void bumpMessageStatusToRead(qint64 chatId, qint64 messageId);
    std::optional<qint64> readWatermark(qint64 chatId) const;       // the last message id marked as read; 0 = none had one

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
    EncodedText getStoryAnswer(qint64 authorId) const { return account().storyAnswers.value(authorId); }
    void setAccount(qint64 userId);                                 // whose drafts and read marks these are from now on
    void forgetAccount();                                           // at a logout: all of them
    void saveScrollPosition(qint64 chatId, double offset, const ScrollPlace &place = {});
    std::optional<double> getSavedScrollPosition(qint64 chatId) const;
    std::optional<ScrollPlace> savedScrollPlace(qint64 chatId) const;

    void loadFileTypeOverrides();
    void saveFileTypeOverride(qint64 messageId, const QString &type, std::optional<qint64> size,
                              std::optional<int> width, std::optional<int> height);
    void removeFileTypeOverrides(const QList<qint64> &messageIds);
    QList<Message> applyFileTypeOverrides(const QList<Message> &messages) const;

    QCoro::Task<> precacheMessageMedia(Message message);
    QCoro::Task<> precacheChatMedia(qint64 chatId);

    // Older messages are loaded for the sake of what was shared in them, but not each time somebody looks.
    void markEagerLoadedAttachments(qint64 chatId);
    bool recentlyEagerLoadedAttachments(qint64 chatId) const { return m_eagerlyLoaded.contains(chatId); }

    QCoro::Task<> fetchUserInfo(qint64 userId);
    std::optional<User> getUserInfo(qint64 userId) const;
    bool patchUserInfo(const UserPatch &patch);                     // false when it wasn't fetched
    void forgetUserInfo(qint64 userId) { m_users.remove(userId); }

    void reset();

private:
    // Two accounts of this machine may be in the same chat, so these are kept for each user.
    struct Account
    {
        QHash<qint64, QList<ChatDraft>> drafts;                     // by chat; the first is in the field
        QHash<qint64, qint64> readUpTo;
        QHash<qint64, qint64> untoldReads;                          // by chat: up to where
        QHash<qint64, EncodedText> refusedEdits;                    // by message
        QHash<qint64, QList<qint64>> refusals;                      // by chat
        QHash<qint64, QList<EncodedText>> lostEdits;                // by chat
        QHash<qint64, EncodedText> storyAnswers;                    // by author
    };
    Account account() const { return m_accounts.value(m_owner); }

    struct FileType
    {
        QString type;
        std::optional<qint64> size;
        std::optional<int> width;
        std::optional<int> height;
    };
    AccountPrefs preferences() const;
    void storeFileTypes();

    QCoro::Task<int> fetchMedia(Message message, int limit);
    void tellLater();
    bool canTellAgain(qint64 chatId, qint64 upTo) const;
    QCoro::Task<bool> queueReadMark(qint64 chatId, qint64 upTo);

    ChatParts &m_parts;
    QHash<qint64, Account> m_accounts;
    Timer m_tellingAgain;
    qint64 m_owner = 0;                                             // stays while the screens of an account close
    struct ScrollPosition
    {
        double offset;
        ScrollPlace place;
    };
    QHash<qint64, ScrollPosition> m_scrollPositions;                // absent = at the newest end
    RecentIds m_eagerlyLoaded;                                      // chats
    QHash<qint64, FileType> m_fileTypes;                            // by message id
    QHash<qint64, User> m_users;
};
