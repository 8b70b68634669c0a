/*
 * A plain value about an author that of() fills for QML to read.
 */
#pragma once

#include "models/emoji_wearer.h"
#include "message_surroundings.h"

#include <QColor>

// Who wrote a message, above it and beside it.
struct MessageSender
{
    // The properties are CONSTANT and announce no change of their own, so a new state has to
    // arrive as a new value.
    Q_GADGET
    QML_VALUE_TYPE(messageSender)
    Q_PROPERTY(qint64 id MEMBER id CONSTANT)
    Q_PROPERTY(QString name MEMBER name CONSTANT)
    Q_PROPERTY(QColor color MEMBER color CONSTANT)
    Q_PROPERTY(QString avatarUrl MEMBER avatarUrl CONSTANT)
    Q_PROPERTY(EmojiWearer wearer MEMBER wearer CONSTANT)               // of an emoji status
    Q_PROPERTY(bool isOwner MEMBER isOwner CONSTANT)
    Q_PROPERTY(bool isAdmin MEMBER isAdmin CONSTANT)

public:
    qint64 id = 0;
    QString name;
    QColor color;
    QString avatarUrl;
    EmojiWearer wearer;
    bool isOwner = false;
    bool isAdmin = false;

    // Without a role in the surroundings both isOwner and isAdmin are false, as an empty optional
    // equals no role.
    static MessageSender of(const Message &message, const MessageSurroundings &around);

    bool operator==(const MessageSender &) const = default;
};
