#pragma once

#include <QDateTime>
#include <QList>
#include <QSet>
#include <QString>

namespace SQLite {
class Database;
}

// A text or sticker that the service doesn't have yet, whatever carries it. What the outbox was refused isn't one any more.
struct UnsentText
{
    qint64 id = 0;                          // temporary: later ones are smaller
    QString clientOpId;
    bool isSending = false;                 // so it is shown; else it has failed
    QString rowStatus;                      // in the outbox; null without a row
    QDateTime givenUpAt;                    // by the outbox, for its age; else null

    bool isQueued() const;                  // the outbox sends it

    static QList<UnsentText> ofChat(SQLite::Database &db, qint64 chatId);          // in the order in which they were written
};

// Where a message stands among them, and so which of them it lets go first. The outbox keeps the order of its own rows.
struct PlaceInLine
{
    qint64 id = 0;                          // of the message, temporary
    qint64 answeredId = 0;                  // the message that it quotes
    bool isOlderThanConnection = true;      // or there is none: the next one sends again what was given up for its age
    QSet<qint64> loaded;                    // those shown as failed. Others stay where they are until somebody opens their chat.
    QSet<qint64> givenUpDirectly;           // for their age

    bool isBehind(const UnsentText &text) const;
};
