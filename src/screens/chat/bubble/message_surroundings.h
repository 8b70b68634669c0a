#pragma once

#include "providers/chat/messages/message_order.h"
#include "screens/chat/text/message_text.h"

// What a message's row reads beside the message itself.
struct MessageSurroundings
{
    std::optional<qint64> myUserId;
    bool isGroup = false;
    bool isChannel = false;
    bool showsRead = true;
    bool isLastInRun = true;                // no newer message of the same author on the same day follows
    bool isRemoved = false;                 // the user was removed from the group: nothing can be done there
    bool isHidden = false;                  // an older message of its album shows it
    MessageList album;                      // for the oldest of an album: all of it; else empty
    MessagePtr quoted;                      // the fuller copy of the message that it answers
    QString quotedName;                     // of its author, where that is the user: what isn't sent yet names nobody

    // Of other people in groups
    QString senderName;
    QString senderAvatarUrl;
    std::optional<MemberRole> senderRole;

    QString chatHandle;                     // the chat's own public one
    bool isOfficial = false;                // the service's own account has written it
    bool isQuoteOfficial = false;           // likewise, what it answers

    QHash<qint64, QString> reactingAvatars; // of the members who reacted, by id
    bool hasFreshReaction = false;          // since a moment ago
    bool hasFreshOwnReaction = false;

    qreal textScale = 1;
    TextSearch search;
    int textParts = 1;                      // of a very long text, that are shown
    bool isSelecting = false;               // the user marks messages
    bool isSelected = false;
    QSet<qint64> selectedOfAlbum;
    bool beginsDay = false;                 // the first message of its day

    bool operator==(const MessageSurroundings &) const = default;
};
