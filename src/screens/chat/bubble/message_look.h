#pragma once

#include "bubble_layout.h"
#include "call_record.h"
#include "delivery_status.h"
#include "forward_badge.h"
#include "providers/chat/messages/message_order.h"
#include "screens/chat/quote/quote_preview.h"
#include "screens/chat/text/message_text.h"

#include <QColor>

class Texts;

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

    // Of other people in groups
    QString senderName;
    QString senderAvatarUrl;
    std::optional<MemberRole> senderRole;

    qreal textScale = 1;
    TextSearch search;
    bool isSelecting = false;               // the user marks messages
    bool isSelected = false;
    bool beginsDay = false;                 // the first message of its day

    bool operator==(const MessageSurroundings &) const = default;
};

// Who wrote a message, above it and beside it.
struct MessageSender
{
    Q_GADGET
    QML_VALUE_TYPE(messageSender)
    Q_PROPERTY(qint64 id MEMBER id CONSTANT)
    Q_PROPERTY(QString name MEMBER name CONSTANT)
    Q_PROPERTY(QColor color MEMBER color CONSTANT)
    Q_PROPERTY(QString avatarUrl MEMBER avatarUrl CONSTANT)
    Q_PROPERTY(bool isOwner MEMBER isOwner CONSTANT)
    Q_PROPERTY(bool isAdmin MEMBER isAdmin CONSTANT)

public:
    qint64 id = 0;
    QString name;
    QColor color;
    QString avatarUrl;
    bool isOwner = false;
    bool isAdmin = false;

    bool operator==(const MessageSender &) const = default;
};

// Everything that a row of the conversation shows of its message.
struct MessageLook
{
    Q_GADGET
    QML_VALUE_TYPE(messageLook)
    Q_PROPERTY(int kind MEMBER kind CONSTANT)               // as in Kind
    Q_PROPERTY(QString line MEMBER line CONSTANT)
    Q_PROPERTY(CallRecord call MEMBER call CONSTANT)
    Q_PROPERTY(BubbleLayout layout MEMBER layout CONSTANT)
    Q_PROPERTY(bool isMine MEMBER isMine CONSTANT)
    Q_PROPERTY(bool isLastInRun MEMBER isLastInRun CONSTANT)
    Q_PROPERTY(bool hasAvatar MEMBER hasAvatar CONSTANT)
    Q_PROPERTY(MessageSender sender MEMBER sender CONSTANT)
    Q_PROPERTY(bool isForwarded MEMBER isForwarded CONSTANT)
    Q_PROPERTY(ForwardBadge forward MEMBER forward CONSTANT)
    Q_PROPERTY(bool isAnswer MEMBER isAnswer CONSTANT)
    Q_PROPERTY(qint64 quotedId MEMBER quotedId CONSTANT)
    Q_PROPERTY(QString quotedName MEMBER quotedName CONSTANT)
    Q_PROPERTY(QuotePreview quote MEMBER quote CONSTANT)
    Q_PROPERTY(QVariantList files MEMBER files CONSTANT)
    Q_PROPERTY(bool hasText MEMBER hasText CONSTANT)
    Q_PROPERTY(MessageText text MEMBER text CONSTANT)
    Q_PROPERTY(QString time MEMBER time CONSTANT)
    Q_PROPERTY(bool isEdited MEMBER isEdited CONSTANT)
    Q_PROPERTY(bool isSelecting MEMBER isSelecting CONSTANT)
    Q_PROPERTY(bool isSelected MEMBER isSelected CONSTANT)
    Q_PROPERTY(QString day MEMBER day CONSTANT)
    Q_PROPERTY(bool canAnswer MEMBER canAnswer CONSTANT)
    Q_PROPERTY(bool canEdit MEMBER canEdit CONSTANT)
    Q_PROPERTY(DeliveryStatus status MEMBER status CONSTANT)

public:
    enum Kind {
        Nothing,                            // an album's other messages
        Loading,                            // more messages are being fetched
        SystemLine,
        Call,
        Bubble
    };

    int kind = Nothing;
    QString line;                           // a system line's
    CallRecord call;

    BubbleLayout layout;
    bool isMine = false;
    bool isLastInRun = true;
    bool hasAvatar = false;                 // the author's, beside the bubble
    MessageSender sender;                   // without a name there is no line for it
    bool isForwarded = false;
    ForwardBadge forward;
    bool isAnswer = false;
    qint64 quotedId = 0;
    QString quotedName;
    QuotePreview quote;
    QVariantList files;                     // a QuotePreview each
    bool hasText = false;
    MessageText text;
    QString time;
    bool isEdited = false;
    bool isSelecting = false;
    bool isSelected = false;
    QString day;                            // above the first message of a day, while messages are being marked
    bool canAnswer = false;
    bool canEdit = false;
    DeliveryStatus status;                  // None for other people's
};

MessageLook messageLook(const Message &message, const MessageSurroundings &around, const Texts &texts);
