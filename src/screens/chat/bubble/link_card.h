#pragma once

#include "models/message.h"

#include <QUrl>
#include <QtQml/qqmlregistration.h>

// The page that a message's text names, as its author's program has described it.
struct LinkCard
{
    Q_GADGET
    QML_VALUE_TYPE(linkCard)
    Q_PROPERTY(QUrl address MEMBER address CONSTANT)
    Q_PROPERTY(QString title MEMBER title CONSTANT)
    Q_PROPERTY(QString description MEMBER description CONSTANT)
    Q_PROPERTY(QString site MEMBER site CONSTANT)
    Q_PROPERTY(QString iconUrl MEMBER iconUrl CONSTANT)
    Q_PROPERTY(QString pictureUrl MEMBER pictureUrl CONSTANT)
    Q_PROPERTY(bool isLarge MEMBER isLarge CONSTANT)
    Q_PROPERTY(qreal ratio MEMBER ratio CONSTANT)

public:
    QUrl address;                           // of the web; else empty, and the card opens nothing
    QString title;
    QString description;
    QString site;
    QString iconUrl;                        // the site's own
    QString pictureUrl;
    bool isLarge = false;                   // the picture stands above the texts, not beside them
    qreal ratio = 1;                        // of the large picture's width to its height

    static std::optional<LinkCard> of(const Message &message);
    // What a preview has under a key, cut to what can be drawn at once. Anything may stand there.
    static QString textIn(const QJsonObject &page, QLatin1StringView key);

    bool operator==(const LinkCard &) const = default;
};
