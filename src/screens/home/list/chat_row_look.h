#pragma once

#include "models/chat.h"
#include "models/emoji_wearer.h"
#include "models/user_status.h"
#include "utils/text_run.h"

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
    QString title;
    EmojiWearer partner;                            // nobody but in a chat of two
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
QString chatTitle(const Chat &chat, const ChatSurroundings &around, const Texts &texts);

QString avatarOf(const Chat &chat, const User *partner);        // its address; null without one

// The only other member that counts: none in groups and channels.
const User *partnerIn(const Chat &chat, std::optional<qint64> myUserId);
