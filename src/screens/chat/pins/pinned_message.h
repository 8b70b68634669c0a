#pragma once

#include "screens/chat/quote/quote_preview.h"

struct Chat;

// A pinned message in one line. It may have to be fetched first.
struct PinnedMessage
{
    Q_GADGET
    QML_VALUE_TYPE(pinnedMessage)
    Q_PROPERTY(qint64 id MEMBER id CONSTANT)
    Q_PROPERTY(QString author MEMBER author CONSTANT)
    Q_PROPERTY(QString label MEMBER label CONSTANT)
    Q_PROPERTY(QuotePreview preview MEMBER preview CONSTANT)

public:
    qint64 id = 0;
    QString author;
    QString label;
    QuotePreview preview;

    static PinnedMessage of(qint64 id, const Message *message, const Chat *chat);          // no message: not there yet

    bool operator==(const PinnedMessage &) const = default;
};

// What the question whether to pin or unpin it says of a message. It may be null.
QString pinnedPreviewText(const Message *message, const Chat *chat);
