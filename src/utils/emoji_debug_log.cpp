/*
 * Keeps a short history of emoji found in texts and of their pictures, with counters that go on
 * when old lines drop out. Matches count every time, load outcomes once for an address. Custom
 * emoji go to the program's log instead.
 */
#include "emoji_debug_log.h"

#include "custom_emoji_text.h"
#include "debug_log_service.h"
#include "emoji.h"
#include "graphemes.h"
#include "models/message.h"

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
    // Both values go in with one arg() call, so percent signs in an address are not taken for
    // place markers.
    add(isThere ? u"✅ LOAD: \"%1\" → OK"_s.arg(emoji) : u"❌ FAIL: \"%1\" → %2"_s.arg(emoji, address));
}

void EmojiDebugLog::logCustomEmoji(const Message &message)
{
    const QJsonValue raw = message.meta.value_or(QJsonObject()).value("custom_emoji"_L1);
    // A message without the field is not remembered, so it can still be logged once it has one.
    if (raw.isUndefined() || raw.isNull() || m_messages.contains(message.id))
        return;
    m_messages.insert(message.id);
    const QString kind = raw.isArray() ? u"list"_s : raw.isObject() ? u"object"_s : raw.isString() ? u"text"_s : u"other"_s;
    DebugLogService::chat(u"bubble %1 custom emoji [build v4]: parsed=%2 raw=%3 emojiOnly=%4"_s
                              .arg(message.id).arg(customEmojiEntities(message.meta).size())
                              .arg(kind, graphemes::isOnlyEmoji(message.text) ? u"true"_s : u"false"_s));
}

void EmojiDebugLog::add(const QString &line)
{
    m_lines.append(line);
    if (m_lines.size() > 50)
        m_lines.removeFirst();
}
