#pragma once

#include "models/message.h"

#include <QtQml/qqmlregistration.h>

// The form in which a message is drawn.
struct BubbleLayout
{
    Q_GADGET
    QML_VALUE_TYPE(bubbleLayout)
    Q_PROPERTY(bool isJumbo READ isJumbo CONSTANT)
    Q_PROPERTY(bool isLoose READ isLoose CONSTANT)
    Q_PROPERTY(bool isTrailing MEMBER isTrailing CONSTANT)
    Q_PROPERTY(bool isRound READ isRound CONSTANT)
    Q_PROPERTY(qreal sideSpace READ sideSpace CONSTANT)
    Q_PROPERTY(qreal spaceAbove READ spaceAbove CONSTANT)
    Q_PROPERTY(bool hasFrame READ hasFrame CONSTANT)
    Q_PROPERTY(bool hasReactionsBelow READ hasReactionsBelow CONSTANT)

public:
    enum Kind {
        Jumbo,                              // a few large emoji without a bubble
        Sticker,
        Location,
        Media,                              // pictures and videos alone, or an album
        RoundVideo,
        General
    };

    Kind kind = General;
    bool hasMedia = false;
    bool hasPictures = false;               // or videos, which reach nearly to the bubble's edge
    bool isSoundOnly = false;               // voice messages and music have cards of their own
    bool hasCard = false;                   // a preview of the page that the text names
    bool isTrailing = false;                // the time stands on the text's last line

    bool isJumbo() const { return kind == Jumbo; }
    bool isLoose() const { return isJumbo() || kind == Sticker; }                       // stands on its author's side without a bubble
    bool hasFrame() const { return !isLoose() && !isSoundOnly; }
    bool isRound() const { return kind == RoundVideo; }
    bool hasThinFrame() const { return isRound() || kind == Location; }
    bool isBare() const { return isLoose() || hasPictures || isSoundOnly; }             // its contents keep their own distance
    qreal sideSpace() const { return hasThinFrame() ? 2 : isBare() ? 0 : 14; }
    qreal spaceAbove() const { return hasThinFrame() ? 2 : isBare() ? 0 : 10; }         // and below
    bool hasReactionsBelow() const { return isLoose() || hasThinFrame() || kind == Media; }     // else they stand beside the time

    // The widest that the bubble gets in a window of that width.
    Q_INVOKABLE qreal maximumWidth(qreal windowWidth) const;

    bool operator==(const BubbleLayout &) const = default;
};

// `hasActions`: some of its text is shown as buttons.
BubbleLayout decide(const Message &message, bool isAlbum, bool hasActions = false);
