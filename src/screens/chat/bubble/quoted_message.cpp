/*
 * Describes the answered message, or gives nothing when there is none.
 */
#include "quoted_message.h"

using namespace Qt::StringLiterals;

std::optional<QuotedMessage> QuotedMessage::of(const Message &message, const MessageSurroundings &around)
{
    if (!message.replyTo)
        return std::nullopt;
    QString author;
    // The reply's own copy goes first, then the fuller one; an empty name counts as missing, so
    // the search goes on to quotedName and at last "Unknown".
    for (const Message *copy : {message.replyTo.get(), around.quoted.get()}) {
        if (author.isEmpty() && copy && copy->user)
            author = copy->user->name;
    }
    if (author.isEmpty())
        author = around.quotedName;
    return QuotedMessage{message.replyTo->id, author.isEmpty() ? u"Unknown"_s : author,
                         QuotePreview::of(*message.replyTo, around.quoted.get(), around.isQuoteOfficial)};
}
