#pragma once

#include "models/message.h"

#include <QQmlEngine>

// A message in one line, with a small picture where it has one: for quotes, the composer's banner and pinned messages.
struct QuotePreview
{
    Q_GADGET
    QML_VALUE_TYPE(quotePreview)
    Q_PROPERTY(QString label MEMBER label CONSTANT)
    Q_PROPERTY(QString thumbnailUrl MEMBER thumbnailUrl CONSTANT)
    Q_PROPERTY(QString thumbnailKey MEMBER thumbnailKey CONSTANT)
    Q_PROPERTY(bool isRound MEMBER isRound CONSTANT)
    Q_PROPERTY(bool isVideo MEMBER isVideo CONSTANT)
    Q_PROPERTY(bool isFilmItself MEMBER isFilmItself CONSTANT)

public:
    QString label;
    QString thumbnailUrl;                   // empty without a picture
    QString thumbnailKey;                   // in the media cache; empty = by the address
    bool isRound = false;
    bool isVideo = false;
    bool isFilmItself = false;              // at the thumbnail's address: there is no picture of it to fetch

    // `resolved` is a fuller copy of the same message, where there is one: a quoted message may carry little.
    static QuotePreview of(const Message &message, const Message *resolved = nullptr, bool isFromOfficial = false);

    bool operator==(const QuotePreview &) const = default;
};
