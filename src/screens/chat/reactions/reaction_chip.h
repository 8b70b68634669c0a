#pragma once

#include "models/reaction.h"

#include <QHash>
#include <QVariant>
#include <QtQml/qqmlregistration.h>

// Somebody who reacted.
struct ReactionFace
{
    Q_GADGET
    QML_VALUE_TYPE(reactionFace)
    Q_PROPERTY(QString name MEMBER name CONSTANT)
    Q_PROPERTY(QString avatarUrl MEMBER avatarUrl CONSTANT)

public:
    QString name;
    QString avatarUrl;

    bool operator==(const ReactionFace &) const = default;
};

// All reactions to a message with one emoji.
struct ReactionChip
{
    Q_GADGET
    QML_VALUE_TYPE(reactionChip)
    Q_PROPERTY(QString emoji MEMBER emoji CONSTANT)
    Q_PROPERTY(bool isMine MEMBER isMine CONSTANT)
    Q_PROPERTY(int count MEMBER count CONSTANT)
    Q_PROPERTY(QVariantList faces READ faceList CONSTANT)

public:
    QString emoji;
    bool isMine = false;                    // the user's is among them
    int count = 0;                          // to be shown; 0 = the faces say it
    QList<ReactionFace> faces;              // at most three; none where the service only counts

    QVariantList faceList() const;
    bool operator==(const ReactionChip &) const = default;
};

// In the order in which the emoji were first chosen.
struct ReactionChips
{
    Q_GADGET
    QML_VALUE_TYPE(reactionChips)

public:
    QList<ReactionChip> list;

    // `avatars`: those of members by id, for reactions that come without one.
    static ReactionChips of(const QList<Reaction> &reactions, qint64 myUserId, const QHash<qint64, QString> &avatars);

    bool operator==(const ReactionChips &) const = default;
};
