/*
 * A value for QML that describes the answered message by id, author and preview.
 */
#pragma once

#include "message_surroundings.h"
#include "screens/chat/quote/quote_preview.h"

// The message that another one answers.
struct QuotedMessage
{
    Q_GADGET
    QML_VALUE_TYPE(quotedMessage)
    Q_PROPERTY(qint64 id MEMBER id CONSTANT)
    Q_PROPERTY(QString author MEMBER author CONSTANT)
    Q_PROPERTY(QuotePreview preview MEMBER preview CONSTANT)

public:
    qint64 id = 0;
    QString author;
    QuotePreview preview;

    // Empty when the message has no replyTo, even if the surroundings hold a quoted copy.
    static std::optional<QuotedMessage> of(const Message &message, const MessageSurroundings &around);

    bool operator==(const QuotedMessage &) const = default;
};
