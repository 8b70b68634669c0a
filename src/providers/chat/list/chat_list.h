#pragma once

#include "chat_changes.h"
#include "chat_marks.h"
#include "chat_writer.h"
#include "providers/chat/messages/message_order.h"
#include "providers/chat/sending/per_chat_calls.h"
#include "services/chat/user_patch.h"
#include "unread_messages.h"
#include "utils/deferred.h"
#include "utils/turnstile.h"

#include <functional>

struct ChatParts;
class ChatStream;

// The chats of the account in display order, with their previews, counts and marks. The order always holds: whoever
// changes a chat need not sort.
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
    bool hasEnded(const Chat &chat, bool wasListed) const;          // it was deleted or left
    void noteOpened(qint64 chatId) { m_deleted.remove(chatId); }    // who has deleted a chat may want to write there again
    ChatPtr getChatByUserId(qint64 userId) const;                   // the first personal chat with that user
    bool isBlocked(const Chat &chat) const;                         // the user has blocked its other person; also when it isn't listed
    ChatPtr chatOfChannel(std::optional<qint64> chatId, const QString &name) const;        // null when it isn't listed
    ChatPtr selfChat() const { return m_selfChatId ? m_table.find(*m_selfChatId) : nullptr; }
    bool isLoadingChats() const { return m_isLoadingChats; }
    int totalUnreadCount() const { return m_table.totalUnread(); }
    int badgeUnreadCount() const { return m_table.badgeUnread(m_marks.hidden()); }
    QList<qint64> badgeExcludedChatIds() const;

    // Loading
    QCoro::Task<> loadChats();
    void askAgain();                                                // if the service has refused what the list needs
    void noteBreak() { m_askedBeforeBreak = m_changes.now(); }      // only later lists hold all that came meanwhile
    QCoro::Task<> showCachedChats();
    void attachChatsStream();
    void detachChatsStream();
    QCoro::Task<> refreshChatInfo(qint64 chatId);                   // never fails
    void askAbout(qint64 chatId) { m_infoCalls.request(chatId); }   // the same; one serves many events

    // For the other parts of the conversation state; the caller notifies
    using Change = std::function<Chat(const Chat &)>;
    bool patchChat(qint64 chatId, const Change &change);            // also stored; false when it is not listed
    void insertChat(const Chat &chat);                              // also stored; nothing when it is listed
    void replaceChat(const Chat &chat);                             // also stored, listed or not
    void removeChat(qint64 chatId);                                 // from the list, until the service lists it again
    void eraseChat(qint64 chatId);                                  // the same, and its stored messages too
    void tellEnd(const Chat &chat, bool isDeleted);                 // unless the user has ended it here
    void storeAnew() { m_writer.store(m_table.rows()); }            // all of them
    void identifySelfChat();
    void onJoined(qint64 chatId);                                   // events of this chat arrive from now on
    void markBlocked(qint64 userId);                                // by the user: the chats stay

    // What a row shows of the messages
    void updateChatLastMessage(qint64 chatId, const Message &message);
    void syncPreviewFromMessages(qint64 chatId, const MessageList &messages);
    bool patchChatLastMessageStatus(qint64 messageId, MessageStatus status);
    bool patchPreview(qint64 messageId, const std::function<Message(const Message &)> &change);     // where it is one
    void replacePreview(qint64 chatId);                             // its message is gone

    // What is unread. Another person's message counts once, whether the socket or a push brings it first.
    bool countUnread(qint64 chatId, qint64 messageId);              // false: it was heard of before, or is read
    qint64 markAllRead(qint64 chatId);                              // the newest message that this covers
    void markRead(qint64 chatId, qint64 upTo);                      // and no later ones
    void forgetMessage(qint64 chatId, qint64 messageId);            // it was deleted: no badge, no heart
    void forgetCleared(qint64 chatId, qint64 upTo);                 // likewise, and its pins; 0 = nobody knows up to where
    void noteReadThere(qint64 chatId);                              // all that the service had, also what is unheard of here
    void countAnew(qint64 chatId);                                  // what was taken for read isn't
    void noteReaction(qint64 chatId) { m_changes.noteReaction(chatId); }
    void noteLostReaction(qint64 chatId);                           // the service may have counted it

    // What a user does to whole chats
    QCoro::Task<> togglePinChat(qint64 chatId);
    bool isChatPinned(qint64 chatId) const { return m_marks.pinned().contains(chatId); }
    QCoro::Task<> hideChat(qint64 chatId);
    void unhideChat(qint64 chatId);
    bool isChatHidden(qint64 chatId) const { return m_marks.hidden().contains(chatId); }
    bool hasHiddenChats() const { return !m_marks.hidden().isEmpty(); }
    QCoro::Task<> toggleMute(qint64 chatId);
    QCoro::Task<bool> clearChat(qint64 chatId, bool forAll);
    QCoro::Task<bool> deleteChat(qint64 chatId, bool forAll = false);
    QCoro::Task<ChatPtr> createChat(qint64 userId);                 // null on failure
    QCoro::Task<ChatPtr> getOrCreateSelfChat(bool silent = false);  // null on failure

    void loadPinnedChats();
    void tellPins();                                                // those that the service hasn't heard of yet
    void loadHiddenChats() { m_marks.loadHidden(); }
    void loadVoiceBlocked() { m_marks.loadVoiceBlocked(); }
    void takeToldPins(const QList<qint64> &chatIds);                // by an event
    void markVoiceBlocked(qint64 chatId);
    bool isVoiceAllowed(qint64 chatId) const { return !m_marks.isVoiceBlocked(chatId); }
    void incrementUnreadIfNeeded(qint64 chatId, std::optional<qint64> messageId);      // for a push message
    void cancelNotificationsOf(qint64 chatId);                      // and all of them when nothing is new in any chat
    void unreadLog(const QString &line);

    void reset();

private:
    void setPins(const QList<qint64> &chatIds);
    QCoro::Task<> sendPins();
    QCoro::Task<QList<Chat>> fetchChats();
    QCoro::Task<> takeLateAnswer(Deferred<QList<Chat>> answer, int asked, Turn session);
    void noteRefusal(int asked, const std::exception_ptr &failure);
    QCoro::Task<> showStoredChatsOffline(Turn session);
    void takeServerChats(const QList<Chat> &answer, int asked);
    bool isWorthListing(const Chat &chat, int asked) const;
    void takeBlock(const Chat &answer, int asked);
    void mergeChats(const QList<Chat> &chats, int asked);
    Chat merged(const ChatPtr &local, Chat answer, int asked);      // no `local`: the chat is new
    void findChangedPeople(const Chat &local, const Chat &answer);
    void tellChangedPeople();
    std::optional<Message> mergedPreview(const ChatPtr &local, const Chat &answer, int asked);
    Message messageBehindNotice(const Chat &answer, const std::optional<Message> &shown);
    bool mayHaveComeFurther(const Chat &chat, const Message &message) const;
    int mergedUnread(const ChatPtr &local, const Chat &answer, int asked);
    void finishLoading();
    void cancelAllIfNothingIsNew();                                 // neither a message nor a reaction
    bool hasUnseenReaction(const ChatPtr &chat) const;
    void takeStoredChats(const QList<Chat> &chats);
    void takeStoredCounts(const QList<ChatPtr> &chats);
    QCoro::Task<> findPreviews();
    QCoro::Task<std::optional<Message>> findPreview(qint64 chatId, qint64 noticeId);
    void showPreview(qint64 chatId, const std::optional<Message> &message, int asked);
    void fetchUnlisted(qint64 chatId, const Message &message);
    QCoro::Task<> fetchUnlistedChat(qint64 chatId);
    void takeFreshInfo(const Chat &fresh, bool isWhole, int asked);
    void takeUnseenReactions(const Chat &answer, int asked);
    void put(const ChatPtr &chat, int asked);
    void storeAsRemoved(const ChatPtr &chat);
    void showUnread(qint64 chatId, bool isCertain = true);
    void forgetFileTypes(qint64 chatId);

    ChatParts &m_parts;
    ChatTable m_table;
    ChatMarks m_marks;
    ChatWriter m_writer;
    std::unique_ptr<ChatStream> m_stream;
    bool m_isStreamBehind = false;
    std::optional<qint64> m_selfChatId;
    bool m_isLoadingChats = false;
    ChatChanges m_changes;
    int m_listAsked = 0;                                            // the request whose list is shown
    std::optional<int> m_askedBeforeBreak;                          // the last request then; until a later list is there
    int m_refused = 0;                                              // a request whose answer a later list makes good; 0 = none
    int m_pinsChanged = 0;                                          // when the service had heard of the user's last pin
    Turns m_pinCalls;
    Turnstile m_pinLine{1};                                         // of two lists the one that arrives last counts
    UnreadMessages m_unread;
    PerChatCalls m_infoCalls;
    QHash<qint64, int> m_blocked;                                   // people, and the last request before it was known
    QSet<qint64> m_deleted;                                         // chats, until they are listed, made or opened again
    QSet<qint64> m_joining;                                         // nothing is heard of these chats yet
    QHash<qint64, qint64> m_awaitingPreview;                        // chats, and the notice that hides it; 0 = none does
    QHash<qint64, qint64> m_noticesLookedBehind;                    // by chat
    QHash<qint64, Message> m_unlistedPreviews;                      // of chats whose record is being fetched
    QSet<qint64> m_mutesUnderWay;
    UserPatches m_changedPeople;
    QStringList m_unreadLines;
};
