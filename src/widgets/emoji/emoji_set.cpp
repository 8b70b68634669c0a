/*
 * Answers an emoji picker from the shared catalog, and keeps the recently picked emoji as one list
 * in the preferences, under a key of the account. Picking rewrites that list and asking for
 * "recent" reads it back, so nothing is cached here and another account at once means another
 * list.
 */
#include "emoji_set.h"

#include "models/emoji/emoji_catalog.h"
#include "platform/preferences.h"

using namespace Qt::Literals::StringLiterals;

namespace {
const QString recentKey = u"recent_emoji"_s;
constexpr int mostRecent = 28;
}

QStringList EmojiSet::categories() const
{
    QStringList names;
    for (const EmojiCategory &category : EmojiCatalog::instance().categories())
        names.append(category.name);
    return names;
}

QStringList EmojiSet::emojis(const QString &category) const
{
    if (category == "recent"_L1)
        return m_preferences.getStringList(account.prefsKey(recentKey)).value_or(QStringList());
    QStringList emojis;
    for (const EmojiCategory &candidate : EmojiCatalog::instance().categories()) {
        if (candidate.name != category)
            continue;
        for (const EmojiEntry &entry : candidate.emojis)
            emojis.append(entry.text);
    }
    return emojis;
}

QStringList EmojiSet::search(const QString &query) const
{
    return EmojiCatalog::instance().search(query);
}

// The emoji as given comes first, then tones 1 to 5, so the answer has either six entries or none.
QStringList EmojiSet::tones(const QString &emoji) const
{
    const EmojiEntry *entry = EmojiCatalog::instance().find(emoji);
    if (!entry || !entry->hasTones)
        return {};
    QStringList emojis{emoji};
    for (int tone = 1; tone <= 5; ++tone)
        emojis.append(entry->withTone(tone));
    return emojis;
}

QString EmojiSet::name(const QString &emoji) const
{
    const EmojiEntry *entry = EmojiCatalog::instance().find(emoji);
    return entry ? entry->name : QString();
}

void EmojiSet::notePicked(const QString &emoji)
{
    // Taken out before it is put in front, so that no emoji stands twice: B picked from A, B, C
    // gives B, A, C.
    QStringList recent = emojis(u"recent"_s);
    recent.removeAll(emoji);
    recent.prepend(emoji);
    // first() must not be asked for more than there are: 5 stay 5, while 29 are cut to 28 and the
    // oldest drops out.
    m_preferences.setStringList(account.prefsKey(recentKey), recent.first(std::min<qsizetype>(recent.size(), mostRecent)));
}
