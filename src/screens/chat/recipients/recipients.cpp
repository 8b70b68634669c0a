/*
 * Makes the picker's rows from an offer and a search text. recipientOf words a single chat, and
 * recipientRows filters the results, sorts them into three groups and joins these.
 */
#include "recipients.h"

#include "l10n/texts.h"
#include "utils/dead_media_urls.h"
#include "utils/plural.h"

namespace {

constexpr int quickLimit = 12;

Recipient recipientOf(const Chat &chat, const RecipientOffer &offer, const Texts &texts)
{
    if (chat.id == offer.selfChatId)
        return {chat.id, texts.get<"savedMessages">(), fixedText<"notesToSelf">(), {}, true, false};
    Recipient recipient{chat.id, chat.displayNameFor(offer.myUserId), {}, DeadMediaUrls::avatarUrl(chat.avatar), false, chat.isGroup()};
    if (chat.isPersonal()) {
        const User *other = chat.otherMember(offer.myUserId);
        recipient.avatarUrl = other ? DeadMediaUrls::avatarUrl(other->avatar) : QString();
        // The nickname takes the place of the name before the search runs, so it is what the
        // search compares.
        if (const QString nickname = other ? offer.nickname(other->id) : QString(); !nickname.isEmpty())
            recipient.name = nickname;
    }
    // The list of members stands in when no number is given; a group with 0 gets no subtitle.
    const qint64 members = chat.membersCount.value_or(int(chat.members.size()));
    if (chat.isGroup() && members > 0)
        recipient.subtitle = participantsRu(members);
    return recipient;
}

} // namespace

RecipientRows recipientRows(const RecipientOffer &offer, const QString &query, const Texts &texts)
{
    QList<Recipient> self, others;
    // Sorted by the place in recentIds. With recent ids 7, 3 and chats 3, 7, 9 the rows are 7, 3,
    // 9.
    QMap<qsizetype, Recipient> recent;
    for (const ChatPtr &chat : offer.chats) {
        if (chat->id == offer.excludedChatId)
            continue;
        const Recipient recipient = recipientOf(*chat, offer, texts);
        if (!recipient.name.toLower().contains(query.toLower()))
            continue;
        const qsizetype place = offer.recentIds.indexOf(chat->id);
        if (recipient.isSelf)
            self.append(recipient);
        else if (place >= 0)
            recent.insert(place, recipient);
        else
            others.append(recipient);
    }
    const QList<Recipient> first = self + recent.values();
    // The notes to oneself alone make no strip. When there is one they count towards the twelve,
    // which leaves eleven places for others.
    const bool hasQuick = query.isEmpty() && !recent.isEmpty();
    return {first + others, hasQuick ? first.first(std::min<qsizetype>(quickLimit, first.size())) : QList<Recipient>()};
}
