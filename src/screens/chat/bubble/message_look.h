#pragma once

#include "bubble_layout.h"
#include "contents.h"
#include "delivery_status.h"
#include "message_sender.h"
#include "screens/chat/reactions/reaction_chip.h"

class Texts;

// Everything that a row of the conversation shows of its message.
struct MessageLook
{
    Q_GADGET
    QML_VALUE_TYPE(messageLook)
    Q_PROPERTY(Contents row MEMBER row CONSTANT)
    Q_PROPERTY(Contents bubble MEMBER bubble CONSTANT)
    Q_PROPERTY(BubbleLayout layout MEMBER layout CONSTANT)
    Q_PROPERTY(bool isMine MEMBER isMine CONSTANT)
    Q_PROPERTY(bool isLastInRun MEMBER isLastInRun CONSTANT)
    Q_PROPERTY(bool hasAvatar MEMBER hasAvatar CONSTANT)
    Q_PROPERTY(MessageSender sender MEMBER sender CONSTANT)
    Q_PROPERTY(QString time MEMBER time CONSTANT)
    Q_PROPERTY(bool isEdited MEMBER isEdited CONSTANT)
    Q_PROPERTY(DeliveryStatus status MEMBER status CONSTANT)
    Q_PROPERTY(ReactionChips reactions MEMBER reactions CONSTANT)
    Q_PROPERTY(bool reactionsPlay MEMBER reactionsPlay CONSTANT)
    Q_PROPERTY(bool reactionsBurst MEMBER reactionsBurst CONSTANT)
    Q_PROPERTY(bool isSelecting MEMBER isSelecting CONSTANT)
    Q_PROPERTY(bool isSelected MEMBER isSelected CONSTANT)

public:
    Contents row;                           // the bubble, or a line in its place; nothing where an older row shows the album

    // Of the bubble
    Contents bubble;                        // what it holds
    BubbleLayout layout;
    bool isMine = false;
    bool isLastInRun = true;
    bool hasAvatar = false;                 // the author's, beside the bubble
    MessageSender sender;
    QString time;
    bool isEdited = false;
    DeliveryStatus status;                  // None for other people's
    ReactionChips reactions;
    bool reactionsPlay = false;             // their emoji move now
    bool reactionsBurst = false;
    bool isSelecting = false;
    bool isSelected = false;

    static MessageLook loading();           // the sign that more messages are being fetched

    bool operator==(const MessageLook &) const = default;
};

MessageLook messageLook(const Message &message, const MessageSurroundings &around, const Texts &texts);
