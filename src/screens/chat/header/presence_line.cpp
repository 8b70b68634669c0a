/*
 * Chooses the one line below a chat's title. presenceLine() tries the cases in order and the first
 * that fits wins, so typing hides a group's numbers and a person's last visit. Nothing is kept
 * between calls.
 */
#include "presence_line.h"

#include "l10n/texts.h"
#include "utils/plural.h"

using namespace Qt::StringLiterals;

namespace {

PresenceLine typingLine(const Chat &chat, const ChatPresence &presence, const Texts &texts)
{
    const bool isNamed = chat.isGroup() && !presence.typist.isEmpty();
    return {isNamed ? presence.typist + u' ' + texts.get<"typing">() : texts.get<"typing">(), true, presence.isTypistSmart};
}

PresenceLine groupLine(const Chat &chat, int online, const Texts &texts)
{
    // The chat's own count wins; the members at hand are counted just where it is missing. With 12
    // members and 3 online, 12 fills the first placeholder and 3 the next.
    const qint64 members = chat.membersCount.value_or(chat.members.size());
    return {online < 1 ? participantsRu(members) : texts.get<"membersOnline">().arg(members).arg(online)};
}

} // namespace

PresenceLine personLine(const ChatPresence &presence, const Texts &texts)
{
    const UserStatus status = presence.status.value_or(UserStatus());
    // Whoever has this chat open counts as online, even when the status is missing or still says
    // offline.
    const bool isOnline = presence.isViewing || status.online;
    PresenceLine line{{}, isOnline, isOnline && status.isSmart};
    if (presence.isViewing)
        line.text = fixedText<"viewingChat">();
    else if (status.online && status.isSmart)
        line.text = u"Smart"_s;
    else if (status.online && status.device == "desktop"_L1)
        line.text = fixedText<"onlineOnComputer">().arg(texts.get<"online">());
    else
        line.text = status.formatLastSeen(texts.lastSeen(texts.get<"online">()));
    return line;
}

PresenceLine presenceLine(const Chat &chat, const QString &contactStatus, std::optional<qint64> myUserId,
                          const ChatPresence &presence, const Texts &texts)
{
    if (chat.isChannel() || chat.isSelfChat(myUserId))
        return {};
    // Tests for null, not empty: an empty name still means that somebody types, and typingLine()
    // then leaves the name out. Standing before the contact test, it shows typing even where other
    // presence is held back.
    if (!presence.typist.isNull())
        return typingLine(chat, presence, texts);
    if (chat.isGroup())
        return groupLine(chat, presence.membersOnline, texts);
    // An empty status passes; one such as "pending_in" holds the person's presence back.
    if (!contactStatus.isEmpty() && contactStatus != "accepted"_L1)
        return {};
    if (chat.isOtherUserDeleted(myUserId))
        return {texts.get<"accountDeleted">()};
    return personLine(presence, texts);
}
