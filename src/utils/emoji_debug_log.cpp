#include "emoji_debug_log.h"

#include "emoji.h"

using namespace Qt::Literals::StringLiterals;

void EmojiDebugLog::logMatch(const QString &emoji)
{
    ++m_matches;
    add(u"🔍 MATCH: \"%1\" → %2"_s.arg(emoji, emojiToCodepoint(emoji)));
}

void EmojiDebugLog::logLoad(const QString &emoji, const QString &address, bool isThere)
{
    if (m_addresses.contains(address))
        return;
    m_addresses.insert(address);
    ++(isThere ? m_loads : m_failures);
    add(isThere ? u"✅ LOAD: \"%1\" → OK"_s.arg(emoji) : u"❌ FAIL: \"%1\" → %2"_s.arg(emoji, address));
}

void EmojiDebugLog::add(const QString &line)
{
    m_lines.append(line);
    if (m_lines.size() > 50)
        m_lines.removeFirst();
}
