#pragma once

#include "models/emoji_wearer.h"
#include "utils/clock.h"

// The emoji status that each person was last known to have. What is told of an earlier moment changes nothing.
class EmojiStatusRegistry : public QObject
{
    Q_OBJECT
    Q_PROPERTY(int changes MEMBER m_changes NOTIFY changed)

public:
    void absorb(const QList<User> &people, milliseconds toldAt);        // when the list was asked for, on the clock
    void note(qint64 userId, const std::optional<EmojiStatus> &status);

    // What to show now: for people never heard of the status that their record at hand carries.
    std::optional<EmojiStatus> resolve(qint64 userId, const std::optional<EmojiStatus> &fallback) const;

    Q_INVOKABLE EmojiStatus statusOf(const EmojiWearer &person) const { return resolve(person.userId, person.status).value_or(EmojiStatus()); }

signals:
    void changed();

private:
    struct Known
    {
        std::optional<EmojiStatus> status;
        milliseconds toldAt{0};
    };

    void tell();
    bool learn(qint64 userId, const Known &news);           // whether anything changed

    QHash<qint64, Known> m_people;
    int m_changes = 0;
};
