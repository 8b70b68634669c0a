#pragma once

#include "user.h"

#include <QJsonArray>
#include <QMap>
#include <QSet>

namespace standin {

struct Reaction
{
    Id user = 0;
    QString emoji;
};

struct Message
{
    Id id = 0;
    Id chat = 0;
    Id user = 0;
    QString text;
    QString type = "text";
    Id replyTo = 0;
    QDateTime createdAt;
    QDateTime editedAt;
    QJsonArray attachments;
    QJsonObject meta;
    QJsonObject forwardedFrom;
    QJsonObject honeycomb;
    QString mediaGroupId;
    QString stickerPath;
    qint64 storage = 0;                 // bytes that came with it; a copy takes none
    QList<Reaction> reactions;
    QMap<Id, QDateTime> reads;          // by whom, when
    QSet<Id> deliveredTo;
    QSet<Id> hiddenFrom;                // deleted for these alone

    QString status() const { return !reads.isEmpty() ? "read" : !deliveredTo.isEmpty() ? "delivered" : "sent"; }
};

}
