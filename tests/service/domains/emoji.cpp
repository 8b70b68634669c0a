/*
 * Holds the packs of custom emoji, answers requests about them and lets a person wear one as a
 * status. Pictures and animations are made up front and handed to Files, while the records given
 * out carry only their addresses, built again from ids or positions. The world's files must
 * therefore exist before an Emoji is constructed. A status is a copy of an item's record, stored
 * with the user and announced to everybody, and a deadline takes it off again when it has an end.
 */
#include "emoji.h"

#include "files.h"
#include "service/samples/animation.h"
#include "service/samples/bytes.h"

namespace standin {

namespace {

// The position in this list names the animation files and their hashes, so reordering it moves
// each reaction to another address.
const QStringList reactions{"👍", "❤️", "😂", "😮", "😢", "🔥"};
const QStringList categories{"hi", "busy", "work", "food", "home", "sleep", "party", "vacation"};

}

Emoji::Emoji(World &world)
    : m_world(world)
{
    Router &router = world.router;
    router.addOpen("GET", "/reaction-animations", [this](const Call &) { return animations(); });
    router.add("GET", "/emoji-packs", [this](const Call &call) {
        QJsonArray list;
        for (const auto &[id, pack] : m_packs)
            list << record(pack, call.me, false);
        return list;
    });
    router.add("GET", "/emoji-packs/{pack}", [this](const Call &call) { return record(pack(call), call.me, true); });
    router.add("POST", "/emoji-packs/{pack}/install", [this](const Call &call) {
        pack(call).installedBy << call.me;
        return Answer();
    });
    router.add("DELETE", "/emoji-packs/{pack}/uninstall", [this](const Call &call) {
        pack(call).installedBy.remove(call.me);
        return Answer();
    });
    router.add("GET", "/emojis/search", [this](const Call &call) { return search(call); });
    router.add("PUT", "/profile/emoji-status", [this](const Call &call) { return setStatus(call); });
    // The addresses here must stay the same as those that animations() builds.
    for (int i = 0; i < reactions.size(); ++i) {
        world.files->put(QString("/storage/reactions/%1.json").arg(i), movingEmoji(reactions[i]), "application/json");
        world.files->put(QString("/storage/reactions/%1_effect.json").arg(i), sparks(i), "application/json");
    }
}

QJsonArray Emoji::animations() const
{
    QJsonArray list;
    for (int i = 0; i < reactions.size(); ++i) {
        // The hashes come from the position alone, so a changed animation keeps its hash.
        list << QJsonObject{{"emoji", reactions[i]}, {"url", m_world.address(QString("/storage/reactions/%1.json").arg(i))},
                            {"hash", QString("a%1").arg(i)},
                            {"effect_url", m_world.address(QString("/storage/reactions/%1_effect.json").arg(i))},
                            {"effect_hash", QString("e%1").arg(i)}};
    }
    return list;
}

// Draws an id for the pack and one for each emoji, and the emoji's id also names its files. A PNG
// is stored for every kind; the other formats depend on the kind. The pack gets into m_packs last,
// with its items complete.
Id Emoji::addPack(const QString &name, const QStringList &emojis, Kind kind)
{
    Pack pack{m_world.newId(), name, kind, {}, {}};
    const FaceStyle style = kind == Lines ? FaceStyle::Lines : FaceStyle::Painted;
    for (const QString &emoji : emojis) {
        const Id id = m_world.newId();
        // The categories are dealt out in turn, counted before the item is added: the first emoji
        // gets "hi", the eighth "vacation" and the ninth "hi" again. The pack's name is a keyword
        // too, so search finds a whole pack by it.
        pack.items << Item{id, emoji, {name, categories[pack.items.size() % categories.size()]}};
        const QString stem = QString("/storage/emoji/%1.").arg(id);
        m_world.files->put(stem + "png", face(int(id), 100, style), "image/png");
        // The data is a GIF although the address ends in webp; the stored type is what the answer
        // declares.
        if (kind == Film)
            m_world.files->put(stem + "webp", gif(int(id)), "image/gif");
        if (kind == Moving || kind == Lines)
            m_world.files->put(stem + "tgs", gzip(movingFace(int(id), style)), "application/gzip");
    }
    m_packs[pack.id] = pack;
    return pack.id;
}

Emoji::Pack &Emoji::pack(const Call &call)
{
    const auto found = m_packs.find(call.id("pack"));
    if (found == m_packs.end())
        throw Refusal(404, "Pack not found");
    return found->second;
}

QJsonObject Emoji::itemRecord(const Pack &pack, const Item &item) const
{
    // Indexed by Kind, so the order must follow the enum: Still, Film, Moving, Lines. Emoji 12 of
    // a Lines pack gets the address /storage/emoji/12.tgs and the thumbnail 12.png.
    static const QStringList types{"png", "webm", "tgs", "tgs"};
    const QString address = m_world.address(QString("/storage/emoji/%1.").arg(item.id));
    return {{"id", item.id}, {"pack_id", pack.id}, {"emoji", item.emoji}, {"file_type", types[pack.kind]},
            {"url", address + types[pack.kind]}, {"thumb_url", address + (pack.kind == Film ? "webp" : "png")},
            {"webp_url", pack.kind == Film ? QJsonValue(address + "webp") : QJsonValue()},
            {"needs_repainting", pack.kind == Lines}, {"keywords", QJsonArray::fromStringList(item.keywords)}};
}

// For callers that know the pack and the index: both must exist, as neither is checked here and no
// Refusal is thrown.
QJsonObject Emoji::emoji(Id pack, int index) const
{
    const Pack &known = m_packs.at(pack);
    return itemRecord(known, known.items.at(index));
}

QJsonObject Emoji::record(const Pack &pack, Id viewer, bool isWhole) const
{
    // The items are built even for the short record, since the count and the preview come from
    // them.
    QJsonArray items;
    for (const Item &item : pack.items)
        items << itemRecord(pack, item);
    QJsonObject record{{"id", pack.id}, {"name", pack.name}, {"short_name", QString("pack%1").arg(pack.id)},
        {"count", items.size()}, {"preview_url", items.isEmpty() ? QJsonValue() : items.first()["thumb_url"]},
        {"installed", pack.installedBy.contains(viewer)}};
    if (isWhole)
        record["emojis"] = items;
    return record;
}

QJsonArray Emoji::search(const Call &call) const
{
    const QString text = call.query("q").trimmed(), category = call.query("category");
    // Without a limit 120 are given; one that is no number becomes 0 and finds nothing.
    const int limit = call.query("limit").isEmpty() ? 120 : call.query("limit").toInt();
    QJsonArray found;
    for (const auto &[id, pack] : m_packs) {
        for (const Item &item : pack.items) {
            // An empty text matches every emoji. Otherwise the emoji must be equal or the text
            // must occur somewhere in the keywords, whereas the category below has to equal a
            // whole keyword.
            const bool isFound = text.isEmpty() || item.emoji == text || item.keywords.join(' ').contains(text, Qt::CaseInsensitive);
            if (isFound && (category.isEmpty() || item.keywords.contains(category)) && found.size() < limit)
                found << itemRecord(pack, item);
        }
    }
    return found;
}

QJsonObject Emoji::setStatus(const Call &call)
{
    // The deadline of the previous status goes first, or it would take off the new one when it
    // fires.
    m_world.deadlines.cancel(m_ends[call.me]);
    const Id wanted = call.body["emoji_id"].toInteger();
    // An absent emoji_id reads as 0 too, so it also takes the status off.
    if (wanted == 0) {
        wear(call.me, {});
        return {{"emoji_status", QJsonValue()}};
    }
    for (const auto &[id, pack] : m_packs) {
        for (const Item &item : pack.items) {
            if (item.id != wanted)
                continue;
            QJsonObject status = itemRecord(pack, item);
            const qint64 seconds = call.body["expires_in"].toInteger();
            // With expires_in absent, zero or negative, the status has no end and no deadline is
            // set.
            status["expires_at"] = timeValue(seconds > 0 ? QDateTime::currentDateTimeUtc().addSecs(seconds) : QDateTime());
            // The user's id is captured by value, because the call is long over when the deadline
            // fires.
            if (seconds > 0)
                m_ends[call.me] = m_world.deadlines.after(std::chrono::seconds(seconds), [this, me = call.me] { wear(me, {}); });
            wear(call.me, status);
            return {{"emoji_status", status}};
        }
    }
    throw Refusal(404, "Emoji not found");
}

// An empty status means none: it is stored empty but announced as null. Deadlines are left to
// setStatus.
void Emoji::wear(Id user, const QJsonObject &status)
{
    m_world.user(user).emojiStatus = status;
    m_world.hub.toEverybody("user.emoji_status",
                            {{"user_id", user}, {"emoji_status", status.isEmpty() ? QJsonValue() : QJsonValue(status)}});
}

}
