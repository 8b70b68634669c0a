/*
 * Tells whether the service's own account wrote a message, and turns its text into words and
 * actions. The answer of isFromOfficial() decides in officialText() whether the text is split at
 * all; shownWords() and previewWords() build on that result.
 */
#include "official_text.h"

#include "models/chat.h"
#include "screens/chat/header/header_look.h"
#include "utils/markup.h"

// In a group the service's own account doesn't speak for the others.
bool isFromOfficial(const Message &message, const Chat *chat)
{
    if (message.user && isOfficial(&*message.user))
        return true;
    // A message may come without its user; in a personal chat the author is then looked up among
    // the members by id.
    const QList<User> members = chat && chat->isPersonal() ? chat->members : QList<User>();
    return std::any_of(members.begin(), members.end(), [&](const User &member) { return member.id == message.userId && isOfficial(&member); });
}

OfficialText officialText(const Message &message, bool isFromOfficial)
{
    // A missing meta, a missing "answered" and a null one all count as unanswered; another value,
    // even false, leaves the text whole.
    const QJsonValue answered = message.meta.value_or(QJsonObject())[QLatin1String("answered")];
    if (!isFromOfficial || !(answered.isUndefined() || answered.isNull()))
        return {message.text, {}};
    return splitOfficialActions(message.text);
}

QString shownWords(const Message &message, const Chat *chat)
{
    return shownWords(message, isFromOfficial(message, chat));
}

QString shownWords(const Message &message, bool isFromOfficial)
{
    const OfficialText shown = officialText(message, isFromOfficial);
    // A text that was nothing but actions would show as empty, so their labels stand in, as in
    // "Yes · No".
    if (!shown.text.isEmpty() || shown.actions.isEmpty())
        return shown.text;
    QStringList labels;
    for (const OfficialAction &action : shown.actions)
        labels.append(action.label);
    return labels.join(QStringLiteral(" · "));
}

QString previewWords(const Message &message, bool isFromOfficial)
{
    // Cutting comes before stripping, which bounds that work as well.
    constexpr qsizetype mostLetters = 20'000;               // a block of code may be long, and is known by its end
    return stripMarkup(shownWords(message, isFromOfficial).left(mostLetters));
}
