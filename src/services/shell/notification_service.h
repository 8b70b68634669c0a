#pragma once

#include "models/notification_mode.h"
#include "push_recipient.h"
#include "utils/timer.h"
#include "utils/turns.h"
#include "utils/worker.h"

class MediaFileCache;

// What the notifications ask of the rest of the program, and where a click leads. What is left out has no effect.
struct NotificationHooks
{
    using Switched = std::function<void()>;

    std::function<void(qint64 chatId, std::optional<qint64> messageId)> onChatTap;
    std::function<void(qint64 userId, std::optional<qint64> storyId)> onStoryTap;
    std::function<void(qint64 userId)> onContactJoinedTap;
    std::function<void(int slot, const Switched &then)> onSwitchAccount;

    std::function<void(qint64 chatId, std::optional<qint64> messageId)> onMessagePush;
    std::function<void(qint64 chatId, qint64 messageId)> onReactionPush;
    std::function<void(const PushMessage &)> onCallPush;
    std::function<void(qint64 callId, const QString &status)> onCallStatusPush;
    std::function<void(int slot)> noteIncoming;                         // for an account that is not the active one

    std::function<NotificationMode()> getNotificationMode;
    std::function<bool(qint64 chatId)> isContactChat;
    std::function<bool()> isNotifyReactions;
    std::function<bool()> isSoundEnabled;
    std::function<QString(qint64 chatId, const QString &title)> chatTitleFor;       // null: the title stays
    std::function<bool()> isAppLocked;
    std::function<bool(qint64 chatId)> isChatPinLocked;
    std::function<bool(qint64 chatId)> isChatHidden;
    std::function<bool()> isWindowSeen;                                 // else an open chat is no reason to be silent
};

// Turns what a push service brings into notifications, and clicks on these into wishes. What belongs to a locked or
// hidden chat is never told.
class NotificationService
{
public:
    struct Ports
    {
        Notifier &notifier;
        PushPort &push;
        MediaFileCache &media;
        AccountRegistry &accounts;
        Preferences &preferences;
        QString temporaryFolder;
    };

    explicit NotificationService(const Ports &ports);

    NotificationHooks hooks;                                            // set before init()
    std::optional<qint64> activeChatId;                                 // the one that is open

    QCoro::Task<> init();
    QCoro::Task<> receive(PushMessage push);
    QCoro::Task<> cancelForChat(qint64 chatId);
    QCoro::Task<> cancelAll();                                          // of the active account
    QCoro::Task<QString> refreshPermissionStatus();
    const QString &permissionStatus() const { return m_permissionStatus; }         // null before the first report
    const QString &lastPushSummary() const { return m_lastPushSummary; }

private:
    QCoro::Task<> receiveInChat(PushMessage push, PushRecipient recipient);
    QCoro::Task<> showForOtherAccount(PushMessage push, PushRecipient recipient);
    QCoro::Task<> showContactJoined(PushMessage push);
    QCoro::Task<> show(DesktopNotification notification);
    QCoro::Task<QString> pictureOf(QString address);
    bool isActive(std::optional<qint64> chatId) const;
    bool isHidden(std::optional<qint64> chatId) const;
    bool mayNotify(std::optional<qint64> chatId, bool isReaction) const;
    bool hasSound(const PushMessage &push) const;
    void noteCallStatus(const PushMessage &push);
    void click(const QString &payload);
    void open(const PushMessage &push);
    void route(const PushMessage &push);

    Ports m_ports;
    QString m_permissionStatus;
    QString m_lastPushSummary;
    QHash<qint64, quint64> m_newest;                                    // by chat: what is being prepared
    quint64 m_count = 0;
    Timer m_start;
    Worker m_pictures;                                                  // reading one takes its time
    Turns m_life;
};
