/*
 * Lets QML read a chat's look value by value, while C++ replaces the look as a whole through
 * show(). The object is both a QObject and the look itself, so the properties are bound straight
 * to the inherited fields and need no getters. QObject has to stay the first base, as Qt's
 * meta-object compiler demands.
 */
#pragma once

#include "chat_row_look.h"

#include <QtQml/qqmlregistration.h>

// A chat as QML reads it. Each value by itself: copies of the whole look would keep the garbage collector busy.
class ShownChat : public QObject, public ChatRowLook
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("C++ knows the chats")
    Q_PROPERTY(QString title MEMBER title NOTIFY changed)
    Q_PROPERTY(EmojiWearer partner MEMBER partner NOTIFY changed)
    Q_PROPERTY(QString avatarUrl MEMBER avatarUrl NOTIFY changed)
    Q_PROPERTY(bool isGroup MEMBER isGroup NOTIFY changed)
    Q_PROPERTY(bool isChannel MEMBER isChannel NOTIFY changed)
    Q_PROPERTY(bool isDeleted MEMBER isDeleted NOTIFY changed)
    Q_PROPERTY(bool isBlocked MEMBER isBlocked NOTIFY changed)
    Q_PROPERTY(bool isOnline MEMBER isOnline NOTIFY changed)
    Q_PROPERTY(bool isSmart MEMBER isSmart NOTIFY changed)
    Q_PROPERTY(QString device MEMBER device NOTIFY changed)
    Q_PROPERTY(bool hasBirthday MEMBER hasBirthday NOTIFY changed)
    Q_PROPERTY(bool isMuted MEMBER isMuted NOTIFY changed)
    Q_PROPERTY(bool isPinned MEMBER isPinned NOTIFY changed)
    Q_PROPERTY(QString lockIcon MEMBER lockIcon NOTIFY changed)
    Q_PROPERTY(bool isLocked MEMBER isLocked NOTIFY changed)
    Q_PROPERTY(QString time MEMBER time NOTIFY changed)
    Q_PROPERTY(QString statusIcon MEMBER statusIcon NOTIFY changed)
    Q_PROPERTY(bool isRead MEMBER isRead NOTIFY changed)
    Q_PROPERTY(bool isFailed MEMBER isFailed NOTIFY changed)
    Q_PROPERTY(TextRuns preview MEMBER preview NOTIFY changed)
    Q_PROPERTY(QString mediaIcon MEMBER mediaIcon NOTIFY changed)
    Q_PROPERTY(QString thumbnailUrl MEMBER thumbnailUrl NOTIFY changed)
    Q_PROPERTY(QString thumbnailKey MEMBER thumbnailKey NOTIFY changed)
    Q_PROPERTY(bool isVideo MEMBER isVideo NOTIFY changed)
    Q_PROPERTY(int unreadCount MEMBER unreadCount NOTIFY changed)
    Q_PROPERTY(bool hasUnseenReactions MEMBER hasUnseenReactions NOTIFY changed)

public:
    void show(const ChatRowLook &look)
    {
        // Equal looks end here, so refreshing a chat that hasn't changed wakes no bindings.
        if (static_cast<const ChatRowLook &>(*this) == look)
            return;
        // Only the look's part is assigned; a QObject can't be copied. The signal follows when all
        // fields are new, so no reader meets a mix of two looks.
        static_cast<ChatRowLook &>(*this) = look;
        emit changed();
    }

signals:
    // Shared by all properties: one differing value makes QML read every bound one again.
    void changed();
};
