#pragma once

#include "chat_marks.h"
#include "chat_writer.h"

#include <QCoroTask>

#include <functional>

struct ChatParts;
class ChatStream;

// The chats of the account in display order, and what the user does to them. The order always holds: whoever changes a
// chat need not sort.
class ChatList
{
public:
    explicit ChatList(ChatParts &parts);
    ~ChatList();

    // Readers
    QList<ChatPtr> chats() const { return m_table.rows(); }
    const ChatTable &table() const { return m_table; }              // the same without a copy
    QList<ChatPtr> visibleChats() const;
    void setOpenChat(qint64 chatId) { m_table.setOpen(chatId); }
    ChatPtr getChat(qint64 chatId) const { return m_table.find(chatId); }       // null when it is not in the list
    ChatPtr getChatByUserId(qint64 userId) const;                   // the first personal chat with that user
    bool isBlocked(const Chat &chat) const;                         // the user has blocked its other person; also when it isn't listed
    ChatPtr chatOfChannel(std::optional<qint64> chatId, const QString &name) const;        // null when it isn't listed
    ChatPtr selfChat() const { return m_selfChatId ? m_table.find(*m_selfChatId) : nullptr; }
    bool isSelfChat(qint64 chatId) const { return m_selfChatId == chatId; }
    int totalUnreadCount() const { return m_table.totalUnread(); }
    int badgeUnreadCount() const { return m_table.badgeUnread(m_marks.hidden()); }
    QList<qint64> badgeExcludedChatIds() const;

    // For screens, which come in here: the other parts do it
    QCoro::Task<> loadChats();
    bool isLoadingChats() const;
    QCoro::Task<> showCachedChats();
    QCoro::Task<> refreshChatInfo(qint64 chatId);                   // never fails
    void askAbout(qint64 chatId);                                   // the same; one serves many events
    bool countUnread(qint64 chatId, qint64 messageId);              // false: it was heard of before, or is read
    void incrementUnreadIfNeeded(qint64 chatId, std::optional<qint64> messageId);      // for a push message
    QCoro::Task<> togglePinChat(qint64 chatId);
    bool isChatPinned(qint64 chatId) const;
    bool hasEnded(const Chat &chat, bool wasListed) const;          // it was deleted or left
    void noteOpened(qint64 chatId);                                 // who has deleted a chat may want to write there again

    // For the other parts of the conversation state; the caller notifies
    using Change = std::function<Chat(const Chat &)>;
    bool patchChat(qint64 chatId, const Change &change);            // also stored; false when it is not listed
    void insertChat(const Chat &chat);                              // also stored; nothing when it is listed
    void replaceChat(const Chat &chat);                             // also stored, listed or not
    void put(const ChatPtr &chat, int asked);                       // likewise; as told by that request
    void assign(const QList<ChatPtr> &rows, const QList<ChatPtr> &changed = {});        // in place of all; stores what has changed
    void takeOut(qint64 chatId);                                    // of the rows; what is stored is the caller's matter
    void storeAsRemoved(const ChatPtr &chat);
    void removeStored(qint64 chatId) { m_writer.remove(chatId); }
    void storeAnew() { m_writer.store(m_table.rows()); }            // all of them
    void showPins(const QList<qint64> &chatIds) { m_table.setPins(chatIds); }
    void identifySelfChat();
    void markBlocked(qint64 userId);                                // by the user: the chats stay
    void takeBlock(const Chat &answer, int asked);
    bool isMuteUnderWay(qint64 chatId) const { return m_mutesUnderWay.contains(chatId); }
    void attachChatsStream();
    void detachChatsStream();

    // What a user does to whole chats
    QCoro::Task<> hideChat(qint64 chatId);
    void unhideChat(qint64 chatId);
    bool isChatHidden(qint64 chatId) const { return m_marks.hidden().contains(chatId); }
    bool hasHiddenChats() const { return !m_marks.hidden().isEmpty(); }
    QCoro::Task<> toggleMute(qint64 chatId);
    QCoro::Task<bool> clearChat(qint64 chatId, bool forAll);
    QCoro::Task<bool> deleteChat(qint64 chatId, bool forAll = false);
    QCoro::Task<ChatPtr> createChat(qint64 userId);                 // null on failure
    QCoro::Task<ChatPtr> getOrCreateSelfChat(bool silent = false);  // null on failure

    void loadHiddenChats() { m_marks.loadHidden(); }
    void loadVoiceBlocked() { m_marks.loadVoiceBlocked(); }
    void markVoiceBlocked(qint64 chatId);
    void setVoiceBlocked(const QList<qint64> &blocked, const QList<qint64> &allowed) { m_marks.setVoiceBlocked(blocked, allowed); }
    bool isVoiceAllowed(qint64 chatId) const { return !m_marks.isVoiceBlocked(chatId); }

    void reset();

private:
    void takeStoredChats(const QList<Chat> &chats);

    ChatParts &m_parts;
    ChatTable m_table;
    ChatMarks m_marks;
    ChatWriter m_writer;
    std::unique_ptr<ChatStream> m_stream;
    bool m_isStreamBehind = false;
    std::optional<qint64> m_selfChatId;
    QHash<qint64, int> m_blocked;                                   // people, and the last request before it was known
    QSet<qint64> m_mutesUnderWay;
};
