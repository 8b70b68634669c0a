#pragma once

#include "chat_table.h"
#include "providers/chat/sending/per_chat_calls.h"
#include "services/chat/user_patch.h"
#include "utils/deferred.h"
#include "utils/turns.h"

struct ChatParts;

// Asks the service for chats and joins its answers to the rows. Each tells of the moment when it was asked for.
class ChatLoader
{
public:
    explicit ChatLoader(ChatParts &parts);

    QCoro::Task<> loadChats();
    bool isLoadingChats() const { return m_isLoadingChats; }
    void noteRefusal(const std::exception_ptr &failure);            // of what a later list holds, too
    void noteBreak();                                               // only later lists hold all that came meanwhile
    QCoro::Task<> showCachedChats();
    QCoro::Task<> refreshChatInfo(qint64 chatId);                   // never fails
    void askAbout(qint64 chatId) { m_infoCalls.request(chatId); }   // the same; one serves many events
    void fetchUnlisted(qint64 chatId, const Message &message);      // which came first, or says that somebody was added
    void noteListed(qint64 chatId) { m_joining.insert(chatId); }    // a new row: its events aren't told yet
    void onJoined(qint64 chatId);                                   // they are from now on
    void noteLostReaction(qint64 chatId);                           // the service may have counted it

    void reset();

private:
    QCoro::Task<QList<Chat>> fetchChats();
    QCoro::Task<> takeLateAnswer(Deferred<QList<Chat>> answer, int asked, Turn session);
    QCoro::Task<> showStoredChatsOffline(Turn session);
    void takeServerChats(const QList<Chat> &answer, int asked);
    bool isWorthListing(const Chat &chat, int asked) const;
    void mergeChats(const QList<Chat> &chats, int asked);
    Chat merged(const ChatPtr &local, Chat answer, int asked);      // no `local`: the chat is new
    void findChangedPeople(const Chat &local, const Chat &answer);
    void tellChangedPeople();
    void finishLoading();
    QCoro::Task<> fetchUnlistedChat(qint64 chatId);
    void takeFreshInfo(const Chat &fresh, bool isWhole, int asked);
    void takeUnseenReactions(const Chat &answer, int asked);

    ChatParts &m_parts;
    bool m_isLoadingChats = false;
    int m_listAsked = 0;                                            // the request whose list is shown
    std::optional<int> m_askedBeforeBreak;                          // the last request then; until a later list is there
    Turns m_lists;                                                  // that the service was asked for
    PerChatCalls m_infoCalls;
    QSet<qint64> m_joining;                                         // nothing is heard of these chats yet
    QHash<qint64, Message> m_unlistedPreviews;                      // of chats whose record is being fetched
    UserPatches m_changedPeople;
};
