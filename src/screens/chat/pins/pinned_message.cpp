/*
 * Puts a pinned message into the short texts of the bar and of the question, with fixed words
 * wherever the message, its author or its text is missing.
 */
#include "pinned_message.h"

#include "screens/chat/bubble/official_text.h"
#include "texts/interface_text.h"

PinnedMessage PinnedMessage::of(qint64 id, const Message *message, const Chat *chat)
{
    if (!message)
        return {id, fixedText<"pinnedByNobody">(), fixedText<"pinnedLoading">(), {}};
    const QuotePreview preview = QuotePreview::of(*message, nullptr, isFromOfficial(*message, chat));
    const auto orNobody = [](const QString &text) { return text.isEmpty() ? fixedText<"pinnedByNobody">() : text; };
    return {id, orNobody(message->user ? message->user->name : QString()), orNobody(preview.label), preview};
}

QString pinnedPreviewText(const Message *message, const Chat *chat)
{
    // Line breaks become spaces. Text that is blank after that gives way to the label of the
    // preview, and an empty label to a general phrase.
    const QString text = message ? shownWords(*message, chat).replace(u'\n', u' ').trimmed() : QString();
    const QString label = message && text.isEmpty() ? QuotePreview::of(*message).label : text;
    return label.isEmpty() ? fixedText<"pinnedMessage">() : label;
}
