#pragma once

#include "models/emoji_wearer.h"
#include "presence_line.h"

#include <QtQml/qqmlregistration.h>

struct ChatSurroundings;

// What the header of an open chat shows.
struct HeaderLook
{
    Q_GADGET
    QML_VALUE_TYPE(headerLook)
    Q_PROPERTY(QString title MEMBER title CONSTANT)
    Q_PROPERTY(EmojiWearer peer MEMBER peer CONSTANT)                       // nobody but in a chat of two
    Q_PROPERTY(qint64 peerId READ peerId CONSTANT)
    Q_PROPERTY(bool isBright MEMBER isBright CONSTANT)                      // the title: somebody may be reached
    Q_PROPERTY(bool isVerified MEMBER isVerified CONSTANT)
    Q_PROPERTY(bool isMuted MEMBER isMuted CONSTANT)
    Q_PROPERTY(bool isSelfChat MEMBER isSelfChat CONSTANT)
    Q_PROPERTY(QString avatarUrl MEMBER avatarUrl CONSTANT)
    Q_PROPERTY(QString avatarIcon MEMBER avatarIcon CONSTANT)               // without a picture; "" = the first letter
    Q_PROPERTY(QString presence READ presenceText CONSTANT)
    Q_PROPERTY(bool isLively READ isLively CONSTANT)
    Q_PROPERTY(bool isSmart READ isSmart CONSTANT)

public:
    qint64 peerId() const { return peer.userId; }
    QString presenceText() const { return presence.text; }
    bool isLively() const { return presence.isLively; }
    bool isSmart() const { return presence.isSmart; }

    QString title;
    EmojiWearer peer;
    bool isBright = false;
    bool isVerified = false;
    bool isMuted = false;
    bool isSelfChat = false;
    QString avatarUrl;
    QString avatarIcon;
    PresenceLine presence;

    bool operator==(const HeaderLook &) const = default;
};

bool isOfficial(const User *user);          // the service's own account; null is nobody

// `opened` is the chat as it was when the user opened it, `peerAvatar` the picture in the other member's own profile.
HeaderLook headerLook(const Chat &chat, const Chat &opened, const ChatSurroundings &around, const QString &peerAvatar,
                      const ChatPresence &presence, const Texts &texts);
