#pragma once

#include <QJsonObject>
#include <QList>

// One person's emoji on a message or, with user id 0, everybody who chose that emoji.
struct Reaction
{
    QString emoji;
    qint64 userId = 0;
    QString userName;
    QString userAvatar;
    int count = 1;
    bool reacted = false;                   // the signed-in user is among them

    static Reaction fromJson(const QJsonObject &json);
    QJsonObject toJson() const;

    // Drops each aggregate row whose emoji also has a row of one person.
    static QList<Reaction> collapse(const QList<Reaction> &reactions);

    // What everybody is told leaves out whose the counted ones are: the user's own stay marked as they were known.
    static QList<Reaction> withOwnMarks(QList<Reaction> told, const QList<Reaction> &known);

    bool operator==(const Reaction &) const = default;
};
