#pragma once

#include "models/chat.h"
#include "models/user_status.h"
#include "utils/text_run.h"

#include <QtQml/qqmlregistration.h>

class Texts;

// What a row reads beside the chat itself.
struct ChatSurroundings
{
    std::optional<qint64> myUserId;
    QString nickname;                               // of the other member of a personal chat; null without one
    std::optional<UserStatus> status;               // likewise
    bool isPinned = false;
    bool hasUnseenReactions = false;
    bool hasPin = false;                            // a PIN of its own
    bool isLocked = false;                          // that has not been entered
};

// Everything that a row of the chat list shows of its chat.
struct ChatRowLook
{
    Q_GADGET
    QML_VALUE_TYPE(chatRowLook)
    Q_PROPERTY(QString title MEMBER title CONSTANT)
    Q_PROPERTY(QString avatarUrl MEMBER avatarUrl CONSTANT)
    Q_PROPERTY(bool isGroup MEMBER isGroup CONSTANT)
    Q_PROPERTY(bool isChannel MEMBER isChannel CONSTANT)
    Q_PROPERTY(bool isDeleted MEMBER isDeleted CONSTANT)
    Q_PROPERTY(bool isBlocked MEMBER isBlocked CONSTANT)
    Q_PROPERTY(bool isOnline MEMBER isOnline CONSTANT)
    Q_PROPERTY(bool isSmart MEMBER isSmart CONSTANT)
    Q_PROPERTY(QString device MEMBER device CONSTANT)
    Q_PROPERTY(bool hasBirthday MEMBER hasBirthday CONSTANT)
    Q_PROPERTY(bool isMuted MEMBER isMuted CONSTANT)
    Q_PROPERTY(bool isPinned MEMBER isPinned CONSTANT)
    Q_PROPERTY(QString lockIcon MEMBER lockIcon CONSTANT)
    Q_PROPERTY(bool isLocked MEMBER isLocked CONSTANT)
    Q_PROPERTY(QString time MEMBER time CONSTANT)
    Q_PROPERTY(QString statusIcon MEMBER statusIcon CONSTANT)
    Q_PROPERTY(bool isRead MEMBER isRead CONSTANT)
    Q_PROPERTY(bool isFailed MEMBER isFailed CONSTANT)
    Q_PROPERTY(TextRuns preview MEMBER preview CONSTANT)
    Q_PROPERTY(QString mediaIcon MEMBER mediaIcon CONSTANT)
    Q_PROPERTY(QString thumbnailUrl MEMBER thumbnailUrl CONSTANT)
    Q_PROPERTY(QString thumbnailKey MEMBER thumbnailKey CONSTANT)
    Q_PROPERTY(bool isVideo MEMBER isVideo CONSTANT)
    Q_PROPERTY(int unreadCount MEMBER unreadCount CONSTANT)
    Q_PROPERTY(bool hasUnseenReactions MEMBER hasUnseenReactions CONSTANT)

public:
    QString title;
    QString avatarUrl;                              // "" without a picture
    bool isGroup = false;
    bool isChannel = false;
    bool isDeleted = false;                         // the other member's account
    bool isBlocked = false;
    bool isOnline = false;                          // and shown so
    bool isSmart = false;
    QString device;
    bool hasBirthday = false;
    bool isMuted = false;
    bool isPinned = false;
    QString lockIcon;                               // "" without a PIN of its own
    bool isLocked = false;                          // nothing of the last message may be seen
    QString time;
    QString statusIcon;                             // "" unless the last message is the user's own
    bool isRead = false;
    bool isFailed = false;
    TextRuns preview;
    QString mediaIcon;
    QString thumbnailUrl;
    QString thumbnailKey;
    bool isVideo = false;
    int unreadCount = 0;
    bool hasUnseenReactions = false;

    bool operator==(const ChatRowLook &) const = default;
};

ChatRowLook chatRowLook(const Chat &chat, const ChatSurroundings &around, const Texts &texts);

// The only other member that counts: none in groups and channels.
const User *partnerIn(const Chat &chat, std::optional<qint64> myUserId);
