/*
 * Works out all that a person's card shows from the subject, the facts known right now and the
 * texts, without keeping any state. cardLook first settles whether the two are contacts, because
 * the head, the actions and the birthday all depend on it, and then fills the look in three steps.
 */
#include "card_look.h"

#include "l10n/texts.h"
#include "screens/chat/header/header_look.h"
#include "utils/phone_number.h"
#include "widgets/people/zid_tier.h"

using namespace Qt::StringLiterals;

namespace {

QString monthIn(const QString &names, QDate date)
{
    return names.section(u' ', date.month() - 1, date.month() - 1);
}

QString zidLabelOf(const QString &zid)
{
    switch (getZidTier(zid)) {
    case ZidTier::gold: return fixedText<"personGoldZid">();
    case ZidTier::silver: return fixedText<"personSilverZid">();
    case ZidTier::regular: break;
    }
    return fixedText<"personZid">();
}

void addHead(CardLook &look, const CardSubject &subject, const CardFacts &facts, const Texts &texts)
{
    look.name = facts.nickname.isNull() ? subject.user.name : facts.nickname;
    look.ownName = facts.nickname.isNull() ? QString() : subject.user.name;
    look.wearer = EmojiWearer::of(&facts.fresh);
    // For someone who is not a contact the head ends here: the avatar stays empty, and the line
    // for presence says why.
    if (!look.isAuthorized) {
        look.presence = texts.get<"contactNotAuthorized">();
        return;
    }
    look.avatarUrl = subject.user.fullAvatarUrl();
    if (!facts.status)
        return;
    const PresenceLine line = personLine({.status = facts.status}, texts);
    look.presence = line.text;
    look.isOnline = line.isLively;
    look.isSmart = line.isSmart;
}

void addActions(CardLook &look, const CardSubject &subject, const CardFacts &facts)
{
    const bool hasChat = subject.chatId != 0, takesCalls = look.isAuthorized && !isOfficial(&subject.user);
    look.canSearch = bool(subject.onSearch);
    // With onWrite anybody can be written to; without it there must be a chat, and the person must
    // be authorized.
    look.canWrite = subject.onWrite || (look.isAuthorized && hasChat);
    look.canCall = takesCalls && facts.calls.audioEnabled;
    look.canCallWithVideo = takesCalls && facts.calls.videoEnabled && facts.fresh.videoAllowed;
    // This asks whether the state is known, not what it is: a listed chat that isn't muted holds
    // false and can still be muted.
    look.canMute = look.isAuthorized && facts.isMuted;
    look.isMuted = facts.isMuted.value_or(false);
    look.hasPin = facts.hasPin;
    look.hasAsked = subject.contactStatus == "pending_in"_L1;
    look.wasAsked = subject.contactStatus == "pending_out"_L1;
    // "pending_in" sets both hasAsked and canBeAdded, "none" only canBeAdded, and "pending_out"
    // neither.
    look.canBeAdded = look.hasAsked || subject.contactStatus == "none"_L1;
    look.isBlocked = subject.isBlocked;
    // An empty status counts as authorized but doesn't prove a contact, so a chat has to stand for
    // the relation.
    look.canBeRemoved = subject.contactStatus.isEmpty() ? hasChat : look.isAuthorized;
}

void addInformation(CardLook &look, const User &known, const User &fresh)
{
    const QString username = fresh.username.isEmpty() ? known.username : fresh.username;
    if (!username.isEmpty())
        look.username = u'@' + username;
    look.zid = fresh.zid.isEmpty() ? known.zid : fresh.zid;
    look.zidLabel = zidLabelOf(look.zid);
    // Unlike the username and the ZID, the phone has no fallback to the subject's record: if the
    // fresh one has none, both texts stay empty.
    if (!fresh.phone.isEmpty()) {
        look.phone = formatPhoneStr(fresh.phone);
        // Only a plus and ASCII digits are kept: "+7 (916) 123-45-67" gives "tel:+79161234567".
        look.phoneAddress = "tel:"_L1 + QString(fresh.phone).removeIf([](QChar c) { return c != u'+' && (c < u'0' || c > u'9'); });
    }
    if (const auto born = fresh.birthDate ? fresh.birthDate : known.birthDate; born && look.isAuthorized)
        look.birthday = QString::number(born->day()) + u' ' + monthIn(fixedText<"monthsOfBirthdays">(), *born);
    if (const auto joined = fresh.createdAt ? fresh.createdAt : known.createdAt) {
        // The month is that of the local clock: 31 March 22:30 UTC is already April at UTC+3.
        const QDate day = joined->toLocalTime().date();
        look.memberSince = monthIn(fixedText<"monthsOfJoining">(), day) + u' ' + QString::number(day.year());
    }
}

} // namespace

CardLook cardLook(const CardSubject &subject, const CardFacts &facts, const Texts &texts)
{
    CardLook look;
    look.userId = subject.user.id;
    look.chatId = subject.chatId;
    look.isAuthorized = subject.contactStatus.isEmpty() || subject.contactStatus == "accepted"_L1;
    addHead(look, subject, facts, texts);
    addActions(look, subject, facts);
    addInformation(look, subject.user, facts.fresh);
    return look;
}

QString formatPhoneStr(const QString &phone)
{
    const QString digits = phone_number::digits(phone);
    // The size is tested before the first digit is read, so an empty number does no harm.
    // 89161234567 has eleven digits and begins with 8: its last ten, 9161234567, go on behind a 7.
    const bool isNational = digits.size() == 10 || (digits.size() == 11 && (digits[0] == u'7' || digits[0] == u'8'));
    if (isNational)
        return phone_number::shown(u'7' + digits.right(10));
    return phone.startsWith(u'+') ? phone : u'+' + phone;
}
