#include "recent_reactions.h"

#include "services/account/account_prefs.h"

using namespace Qt::Literals::StringLiterals;

namespace {
const QString key = u"recent_reactions"_s;
constexpr int count = 8;
}

QStringList RecentReactions::current() const
{
    const QStringList usual{u"👍"_s, u"❤️"_s, u"😂"_s, u"🔥"_s, u"😮"_s, u"😢"_s, u"👎"_s, u"🎉"_s};
    QStringList emojis;
    for (const QString &emoji : AccountPrefs(m_preferences, m_accounts.scope()).getStringList(key).value_or(QStringList()) + usual) {
        if (!emoji.isEmpty() && !emojis.contains(emoji) && emojis.size() < count)
            emojis.append(emoji);
    }
    return emojis;
}

void RecentReactions::record(const QString &emoji)
{
    QStringList emojis = current();
    if (emoji.isEmpty() || emojis.contains(emoji))
        return;
    emojis.prepend(emoji);
    emojis.removeLast();
    AccountPrefs(m_preferences, m_accounts.scope()).setStringList(key, emojis);
    emit changed();
}
