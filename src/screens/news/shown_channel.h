#pragma once

#include "models/chat.h"
#include "models/news_channel.h"

#include <QtQml/qqmlregistration.h>

class QQmlEngine;

// A channel as its profile shows it: from the directory's record, from its chat, or from both.
struct ShownChannel
{
    Q_GADGET
    QML_VALUE_TYPE(shownChannel)
    Q_PROPERTY(QString name MEMBER name CONSTANT)
    Q_PROPERTY(QString avatarUrl MEMBER avatarUrl CONSTANT)
    Q_PROPERTY(QString description MEMBER description CONSTANT)
    Q_PROPERTY(QString zid MEMBER zid CONSTANT)
    Q_PROPERTY(QString link READ link CONSTANT)
    Q_PROPERTY(QString shareText READ shareText CONSTANT)

public:
    QString name;
    QString avatarUrl;
    QString description;
    QString zid;

    static ShownChannel of(const NewsChannel *channel, const Chat *chat);       // either may be null
    QString link() const;                   // null without a ZID
    QString shareText() const;

    bool operator==(const ShownChannel &) const = default;
};

void openChannelProfile(QQmlEngine *engine, const NewsChannel *channel, const Chat *chat);
