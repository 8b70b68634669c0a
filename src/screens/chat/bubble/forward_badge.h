#pragma once

#include "models/message.h"

#include <QtQml/qqmlregistration.h>

// Where a forwarded message came from: a person, a chat, or a person in a chat.
struct ForwardBadge
{
    Q_GADGET
    QML_VALUE_TYPE(forwardBadge)
    Q_PROPERTY(QString person MEMBER person CONSTANT)
    Q_PROPERTY(bool opensPerson MEMBER opensPerson CONSTANT)
    Q_PROPERTY(qint64 personId MEMBER personId CONSTANT)
    Q_PROPERTY(QString chat MEMBER chat CONSTANT)
    Q_PROPERTY(qint64 chatId MEMBER chatId CONSTANT)
    Q_PROPERTY(QString avatarUrl MEMBER avatarUrl CONSTANT)
    Q_PROPERTY(QString icon MEMBER icon CONSTANT)

public:
    QString person;                         // "" where the chat itself is the author
    bool opensPerson = false;
    qint64 personId = 0;
    QString chat;                           // "" for a person alone
    qint64 chatId = 0;                      // 0 = it can't be opened
    QString avatarUrl;
    QString icon;                           // in place of the picture

    static std::optional<ForwardBadge> of(const Message &message, std::optional<qint64> myUserId);

    bool operator==(const ForwardBadge &) const = default;
};
