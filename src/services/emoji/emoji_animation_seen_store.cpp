#include "emoji_animation_seen_store.h"

#include "models/message.h"
#include "utils/json.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {
const QString s_preference = u"emoji_anim_seen_ids"_s;
const QString s_effect = u"stfx:"_s;
constexpr qsizetype s_most = 5000;
}

EmojiAnimationSeenStore::EmojiAnimationSeenStore(Preferences &preferences) : m_preferences(preferences)
{
    for (const QString &key : preferences.getStringList(s_preference).value_or(QStringList()))
        add(key);
}

QString EmojiAnimationSeenStore::keyOf(const Message &message)
{
    const QString operation = json::filledText(message.meta.value_or(QJsonObject())["client_op_id"_L1]);
    return operation.isNull() ? u"id:%1"_s.arg(message.id) : operation;
}

QString EmojiAnimationSeenStore::effectKeyOf(const Message &message)
{
    return s_effect + keyOf(message);
}

void EmojiAnimationSeenStore::markPlayed(const QString &key)
{
    const bool isUnsent = key.startsWith("id:-"_L1) || key.startsWith(s_effect + "id:-"_L1);        // it gets another id
    if (isUnsent || hasPlayed(key))
        return;
    add(key);
    while (m_order.size() > s_most)
        m_keys.remove(m_order.takeFirst());
    if (!m_saving.isActive())
        m_saving.start(2s, [this] { m_preferences.setStringList(s_preference, m_order); });
}

void EmojiAnimationSeenStore::add(const QString &key)
{
    if (key.isEmpty() || hasPlayed(key))
        return;
    m_keys.insert(key);
    m_order.append(key);
}
