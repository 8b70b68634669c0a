#pragma once

#include "models/chat.h"
#include "providers/games/tracked_game.h"

#include <QColor>
#include <QtQml/qqmlregistration.h>

// A game, a chat or a person, as the games' lists and the pill of a chat show it.
struct GameRow
{
    Q_GADGET
    QML_ANONYMOUS
    Q_PROPERTY(qint64 id MEMBER id CONSTANT)
    Q_PROPERTY(QString title MEMBER title CONSTANT)
    Q_PROPERTY(QString avatarUrl MEMBER avatarUrl CONSTANT)
    Q_PROPERTY(qint64 chatId MEMBER chatId CONSTANT)
    Q_PROPERTY(QString type MEMBER type CONSTANT)
    Q_PROPERTY(QString emoji MEMBER emoji CONSTANT)
    Q_PROPERTY(QString line MEMBER line CONSTANT)
    Q_PROPERTY(QColor pen MEMBER pen CONSTANT)
    Q_PROPERTY(bool isActive MEMBER isActive CONSTANT)
    Q_PROPERTY(bool isMyMove MEMBER isMyMove CONSTANT)
    Q_PROPERTY(bool isInvitation MEMBER isInvitation CONSTANT)

public:
    using ChatPtr = std::shared_ptr<const Chat>;            // null: it isn't listed

    static GameRow inHub(const TrackedGame &game, const ChatPtr &chat, std::optional<qint64> myUserId);
    static GameRow inPill(const TrackedGame &game, const ChatPtr &chat, std::optional<qint64> myUserId);

    qint64 id = 0;
    QString title;
    QString avatarUrl;

    // Of a game
    qint64 chatId = 0;
    QString type;
    QString emoji;
    QString line;
    QColor pen;                             // of whose move it is
    bool isActive = false;
    bool isMyMove = false;
    bool isInvitation = false;

    bool operator==(const GameRow &) const = default;
};

// Personal chats by the name of whom the user can challenge there, each person once.
QList<GameRow> duelRows(const QList<GameRow::ChatPtr> &chats, std::optional<qint64> myUserId);
