#pragma once

#include "models/message.h"
#include "services/account/account_prefs.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QObject>
#include <QSet>

class ApiService;
class ChatService;
class WebSocketService;
struct UserPatch;

// The pinned messages of every chat, newest pin first, and those messages as the pinned bar shows them. They are
// kept in the account's preferences, so that they stand there before the service answers.
class PinnedMessagesProvider : public QObject
{
    Q_OBJECT
public:
    // From now on the pins follow the socket.
    PinnedMessagesProvider(ApiService &api, ChatService &chats, WebSocketService &socket, Preferences &preferences,
                           const AccountRegistry &accounts, QObject *parent = nullptr);

    QList<qint64> getPinnedMessageIds(qint64 chatId) const { return m_pinnedIds.value(chatId); }
    bool isPinned(qint64 chatId, qint64 messageId) const { return getPinnedMessageIds(chatId).contains(messageId); }
    std::optional<Message> getPinnedMessageBody(qint64 chatId, qint64 messageId) const;

    void load();                                            // stored pins, then the service's; once an account
    QCoro::Task<> refreshFromServer();                      // never fails

    // Both show their effect at once and take it back when the service refuses; then they throw what it said.
    QCoro::Task<> pin(qint64 chatId, qint64 messageId);
    QCoro::Task<> unpin(qint64 chatId, std::optional<qint64> messageId = {});       // none = the newest pin

    // Somebody pinned or unpinned: a message, or nothing for all of them; the full list counts where it is known.
    void applyRemoteChange(qint64 chatId, std::optional<qint64> messageId, std::optional<QList<qint64>> allIds,
                           bool isUnset);

    void cachePinnedBody(qint64 chatId, const Message &message);
    // For the first look since the last connection, also when it is kept: it may have been edited meanwhile.
    QCoro::Task<> ensurePinnedBodyLoaded(qint64 chatId, qint64 messageId);
    void changeBody(qint64 chatId, qint64 messageId, const std::function<Message(const Message &)> &change);
    void patchAuthor(const UserPatch &patch);

    void clearChatLocal(qint64 chatId);                     // the chat is deleted
    void forgetCleared(qint64 chatId, qint64 upToId);       // its history is gone up to that message; 0 = unknown
    void resetForAccount();                                 // another account follows; what is stored stays
    void clear();                                           // signed out: the stored pins go too

signals:
    void changed();
    void refused(qint64 chatId, const QString &text);       // a change that the user has asked for

private:
    void begin() { ++m_underWay; }
    void end();
    void setIds(qint64 chatId, const QList<qint64> &ids);
    void storeIds(qint64 chatId);
    void storeBodies(qint64 chatId);
    void pruneBodies(qint64 chatId);                        // keeps those of pinned messages
    void readStored();
    AccountPrefs prefs() const;

    ApiService &m_api;
    ChatService &m_chats;
    Preferences &m_preferences;
    const AccountRegistry &m_accounts;
    QHash<qint64, QList<qint64>> m_pinnedIds;               // no chat without a pin
    QHash<qint64, QMap<qint64, Message>> m_pinnedBodies;    // nor without a body
    using Place = std::pair<qint64, qint64>;                // chat and message
    QSet<Place> m_certainBodies;                            // heard of since the last connection
    QSet<Place> m_bodyFetches;
    std::optional<AccountScope> m_loaded;                   // whose pins these are
    Turns m_sessions;
    Turns m_changes;                                        // made here or told by the socket
    Turns m_lists;                                          // that the service was asked for
    int m_underWay = 0;                                     // those made here that the service may not have heard of
    bool m_isBehind = false;                                // a list came meanwhile
};
