#pragma once

#include "models/notification_mode.h"
#include "push_recipient.h"
#include "round_avatars.h"
#include "utils/timer.h"
#include "utils/turns.h"

class MediaFileCache;

// What the notifications ask of the rest of the program.
struct NotificationQuestions
{
    std::function<NotificationMode()> notificationMode;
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
class NotificationService : public QObject
{
    Q_OBJECT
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

    NotificationService(const Ports &ports, NotificationQuestions questions);

    NotificationQuestions questions;
    std::optional<qint64> activeChatId;                                 // the one that is open

    QCoro::Task<> init();
    QCoro::Task<> receive(PushMessage push);
    QCoro::Task<> change(PushMessage push);                             // one that was received already; without a body it is void
    QCoro::Task<> tellUnread(int slot, int before, int now, QString text);      // of an account that is not the active one
    QCoro::Task<> cancelUnread();                                       // it has become the active one
    QCoro::Task<> cancelForChat(qint64 chatId);
    QCoro::Task<> cancelMessagesOf(qint64 chatId) { return withdraw(chatId); }
    QCoro::Task<> cancelReactionsIn(qint64 chatId);
    QCoro::Task<> cancelForMessage(qint64 chatId, qint64 messageId);    // if it is the one that its chat's notification tells of
    QCoro::Task<> cancelStories(std::function<bool(qint64 storyId)> isOver);
    QCoro::Task<> cancelAll();                                          // of the active account
    QCoro::Task<> tellSessionEnded(QString account, QString text);      // no name: it was the only one
    QCoro::Task<> cancelSessionEnded();
    // With the caller's name as its title and what kind of call it is; the newest takes the place of the one before. Answers
    // whether the desktop shows it.
    QCoro::Task<bool> showCall(DesktopNotification notification, std::optional<qint64> chatId, QString avatar);
    QCoro::Task<> cancelCall();
    QCoro::Task<QString> refreshPermissionStatus();
    const QString &permissionStatus() const { return m_permissionStatus; }         // null before the first report
    const QString &lastPushSummary() const { return m_lastPushSummary; }

signals:
    void chatClicked(qint64 chatId, std::optional<qint64> messageId);
    void storyClicked(qint64 userId, std::optional<qint64> storyId);
    void contactClicked(qint64 userId);
    void callClicked();
    void otherAccountClicked(int slot, const std::function<void()> &then);          // it is to be opened there
    void windowWanted();                                                // and nothing further

    void messagePushed(qint64 chatId, std::optional<qint64> messageId);
    void reactionPushed(qint64 chatId, qint64 messageId);
    void callPushed(const PushMessage &push);
    void callStatusPushed(qint64 callId, const QString &status);
    void otherAccountPushed(int slot);                                  // a message for one that is not the active one

private:
    static constexpr qint64 callNoticeId = std::numeric_limits<qint64>::min(), sessionNoticeId = callNoticeId + 1;    // no chat has them

    struct Told
    {
        quint64 number = 0;
        std::optional<qint64> messageId;
        bool isShown = false;
    };

    bool tellsOf(const PushMessage &push) const;                        // and nobody has taken it away
    QCoro::Task<> receiveInChat(PushMessage push, PushRecipient recipient, bool isSounding);
    QCoro::Task<> showForOtherAccount(PushMessage push, PushRecipient recipient, std::optional<qint64> id = {});
    QCoro::Task<> showContactJoined(PushMessage push);
    QCoro::Task<> show(DesktopNotification notification);
    QCoro::Task<> addCallPicture(DesktopNotification notification, std::optional<qint64> chatId, QString avatar);
    bool isCallShown() const;
    QCoro::Task<> withdraw(qint64 noticeId);
    QCoro::Task<> cancel(QList<qint64> ids);
    QCoro::Task<QString> pictureOf(QString address);
    bool isActive(std::optional<qint64> chatId) const;
    bool isHidden(std::optional<qint64> chatId) const;
    const char *whySilent(std::optional<qint64> chatId, bool isReaction) const;     // null: it isn't
    bool hasSound(const PushMessage &push) const;
    void noteCallStatus(const PushMessage &push);
    void click(const QString &payload);
    void open(const PushMessage &push);
    void route(const PushMessage &push);

    Ports m_ports;
    QString m_permissionStatus;
    QString m_lastPushSummary;
    QHash<qint64, Told> m_newest;                                       // by notification: also what is being prepared
    quint64 m_count = 0;
    Turns m_calls;
    Timer m_start;
    RoundAvatars m_avatars;
    Turns m_life;
};
