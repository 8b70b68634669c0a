#pragma once

#include "models/chat.h"
#include "utils/text_run.h"

class Texts;

// How a row of the chat list tells a chat's last message.

// In words; "" without a message. In a group it begins with the author's name.
QString lastMessagePreview(const Message *message, const Chat *chat, std::optional<qint64> myUserId, const Texts &texts);
// The same with its custom emoji.
TextRuns lastMessageRuns(const Message *message, const Chat *chat, std::optional<qint64> myUserId, const Texts &texts);

// A picture in front of the words. Either the thumbnail of a photo or video, or an icon, or nothing.
struct MediaMark
{
    QString icon;
    QString thumbnailUrl;
    QString thumbnailKey;                   // in the media cache
    bool isVideo = false;
};
MediaMark mediaMark(const Message *message);

QString shortTime(const QDateTime &time, const Texts &texts);

// The state of an own message as the chat's members may see it: nobody learns that a stranger has read something.
MessageStatus shownStatus(MessageStatus status, const Chat &chat);
QString statusIcon(MessageStatus shownStatus);
