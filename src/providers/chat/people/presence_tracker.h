#pragma once

#include "chat_signals.h"
#include "models/chat.h"
#include "models/user_status.h"

struct ChatParts;

using ChatPtr = std::shared_ptr<const Chat>;

// Who is online, who types, who looks at a chat; and telling the service what this device looks at.
class PresenceTracker
{
public:
    explicit PresenceTracker(ChatParts &parts) : m_parts(parts), m_signals(parts) {}

    std::optional<UserStatus> getUserStatus(qint64 userId) const;
    bool isPlayedIn(qint64 chatId) const;                           // somebody's status tells of a game there
    int getGroupOnlineCount(qint64 chatId) const { return m_groupOnlineCounts.value(chatId); }
    std::optional<qint64> getTypingUserId(qint64 chatId) const { return m_signals.typingUserId(chatId); }
    QString getTypingUser(qint64 chatId) const { return m_signals.typingUser(chatId); }     // null when nobody types
    bool isViewingChat(qint64 chatId, qint64 userId) const { return m_signals.isViewing(chatId, userId); }
    void sendTypingEvent(qint64 chatId) { m_signals.sendTyping(chatId); }

    void setSmart(qint64 userId, bool isSmart);
    void handleUserStatusChanged(const SocketEvent &event);
    void handleUserTyping(const SocketEvent &event) { m_signals.handleTyping(event); }
    void noteWritten(qint64 chatId, qint64 userId) { m_signals.noteWritten(chatId, userId); }
    void handleChatViewing(const SocketEvent &event) { m_signals.handleViewing(event); }

    void startStatusPolling(qint64 chatId);
    void stopStatusPolling() { m_chatPoll.stop(); }
    void startChatListStatusPolling();
    void noteBreak() { m_isAfterBreak = true; }                     // who came and went meanwhile wasn't told
    QCoro::Task<> fetchGroupMemberStatuses(ChatPtr chat);           // never fails
    void tellFocus() { m_signals.tellFocus(); }
    void startFocusHeartbeat(qint64 chatId) { m_signals.startFocusHeartbeat(chatId); }
    void stopFocusHeartbeat() { m_signals.stopFocusHeartbeat(); }

    void reset();
    void stop();                                                    // every timer, for good

private:
    enum Storing { WhenChanged, Always };
    bool store(UserStatus status, Storing storing = WhenChanged);   // false: there was nothing to store
    bool takeAnswer(const UserStatus &status, int question, Storing storing = WhenChanged);
    UserStatus withDeviceHysteresis(UserStatus status);

    ChatPtr chatOrSelf(qint64 chatId) const;
    void poll(qint64 chatId);
    void fetchChatListStatuses();
    QCoro::Task<> fetchStatuses(QList<qint64> userIds, Storing storing = WhenChanged);
    QCoro::Task<> fetchChatUserStatus(ChatPtr chat);

    struct DeviceChange                     // seen, but not yet believed
    {
        milliseconds at;
        QString device;
    };

    ChatParts &m_parts;
    ChatSignals m_signals;
    QHash<qint64, UserStatus> m_statuses;
    QSet<qint64> m_players;                 // those whose status tells of a game
    mutable QSet<qint64> m_lookedAt;        // those whose status anybody has asked for here
    QHash<qint64, DeviceChange> m_deviceChanges;
    int m_questions = 0;                    // to the service, so far
    QHash<qint64, int> m_told;              // by user: how many there were when the latest event came
    bool m_isAfterBreak = false;
    QHash<qint64, int> m_groupOnlineCounts;
    QSet<qint64> m_groupsBeingAsked;
    Timer m_chatPoll;
    Timer m_listPoll;
    Timer m_strangersNotice;
};
