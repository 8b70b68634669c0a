#pragma once

#include "card_subject.h"
#include "models/call_settings.h"
#include "models/emoji_wearer.h"
#include "models/user_status.h"

class Texts;

// What is known of a card's person right now.
struct CardFacts
{
    User fresh;                             // the service's record; the subject's until that has come
    QString nickname = {};                  // null without one
    std::optional<UserStatus> status = {};
    CallSettings calls = {};
    std::optional<bool> isMuted = {};       // none: the chat isn't listed before its first message
    bool hasPin = false;
};

// What the card of a person shows. A text that is empty has no row.
struct CardLook
{
    Q_GADGET
    QML_VALUE_TYPE(cardLook)
    Q_PROPERTY(qint64 userId MEMBER userId CONSTANT)
    Q_PROPERTY(qint64 chatId MEMBER chatId CONSTANT)
    Q_PROPERTY(bool isAuthorized MEMBER isAuthorized CONSTANT)
    Q_PROPERTY(QString avatarUrl MEMBER avatarUrl CONSTANT)
    Q_PROPERTY(QString name MEMBER name CONSTANT)
    Q_PROPERTY(QString ownName MEMBER ownName CONSTANT)
    Q_PROPERTY(EmojiWearer wearer MEMBER wearer CONSTANT)
    Q_PROPERTY(QString presence MEMBER presence CONSTANT)
    Q_PROPERTY(bool isOnline MEMBER isOnline CONSTANT)
    Q_PROPERTY(bool isSmart MEMBER isSmart CONSTANT)
    Q_PROPERTY(bool canSearch MEMBER canSearch CONSTANT)
    Q_PROPERTY(bool canWrite MEMBER canWrite CONSTANT)
    Q_PROPERTY(bool canCall MEMBER canCall CONSTANT)
    Q_PROPERTY(bool canCallWithVideo MEMBER canCallWithVideo CONSTANT)
    Q_PROPERTY(bool canMute MEMBER canMute CONSTANT)
    Q_PROPERTY(bool isMuted MEMBER isMuted CONSTANT)
    Q_PROPERTY(bool hasPin MEMBER hasPin CONSTANT)
    Q_PROPERTY(bool canBeAdded MEMBER canBeAdded CONSTANT)
    Q_PROPERTY(bool hasAsked MEMBER hasAsked CONSTANT)
    Q_PROPERTY(bool wasAsked MEMBER wasAsked CONSTANT)
    Q_PROPERTY(QString username MEMBER username CONSTANT)
    Q_PROPERTY(QString zid MEMBER zid CONSTANT)
    Q_PROPERTY(QString zidLabel MEMBER zidLabel CONSTANT)
    Q_PROPERTY(QString phone MEMBER phone CONSTANT)
    Q_PROPERTY(QString phoneAddress MEMBER phoneAddress CONSTANT)
    Q_PROPERTY(QString birthday MEMBER birthday CONSTANT)
    Q_PROPERTY(QString memberSince MEMBER memberSince CONSTANT)
    Q_PROPERTY(bool isBlocked MEMBER isBlocked CONSTANT)
    Q_PROPERTY(bool canBeRemoved MEMBER canBeRemoved CONSTANT)

public:
    qint64 userId = 0;
    qint64 chatId = 0;
    bool isAuthorized = false;              // they are contacts, or nobody has said otherwise

    QString avatarUrl;
    QString name;
    QString ownName;                        // below a nickname
    EmojiWearer wearer;
    QString presence;
    bool isOnline = false;
    bool isSmart = false;

    bool canSearch = false;
    bool canWrite = false;
    bool canCall = false;
    bool canCallWithVideo = false;
    bool canMute = false;
    bool isMuted = false;
    bool hasPin = false;
    bool canBeAdded = false;                // to the contacts
    bool hasAsked = false;                  // to be a contact of the user's
    bool wasAsked = false;                  // by the user

    QString username;                       // with its "@"
    QString zid;
    QString zidLabel;
    QString phone;                          // empty: it is hidden, and the row says so
    QString phoneAddress;                   // for the desktop's dialler
    QString birthday;
    QString memberSince;

    bool isBlocked = false;
    bool canBeRemoved = false;              // from the contacts

    bool operator==(const CardLook &) const = default;
};

CardLook cardLook(const CardSubject &subject, const CardFacts &facts, const Texts &texts);

// "+7 (916) 123-45-67" for a national number; any other as it is, behind a plus.
QString formatPhoneStr(const QString &phone);
