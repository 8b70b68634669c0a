/*
 * Serves sticker packs made up on the spot: adding a pack draws its pictures and animations and
 * puts them into the file store, under a folder for the pack and a subfolder for each index. The
 * answers to requests then only compute ids and paths from the pack's folder, type and count, so
 * both sides must build paths in the same way. An import adds an ordinary pack at once and lets
 * timers move its progress, which the status route translates. Who has installed what is kept
 * apart from the packs, as lists of pack ids.
 */
#include "stickers.h"

#include "files.h"
#include "service/samples/animation.h"
#include "service/samples/bytes.h"
#include "service/samples/picture.h"

using namespace std::chrono_literals;

namespace standin {

namespace {

const QHash<QString, QString> endings{{"static", "webp"}, {"animated", "tgs"}, {"video", "webm"}};
const QStringList emojis{"😂", "❤️", "🔥", "👍", "😮", "😢"};
const QList<std::pair<QString, QString>> outsideSets{{"space_cats", "Космические коты"}, {"office_days", "Будни офиса"}};

// Counts from 0, so indexes 3, 7 and 11 are premium. A pack of 6 has one such sticker, which
// agrees with the count / 4 in record().
bool isPremium(const QString &type, int index) { return type == u"animated" && index % 4 == 3; }

}

Stickers::Stickers(World &world)
    : m_world(world)
{
    Router &router = world.router;
    router.add("GET", "/sticker-packs/my", [this](const Call &call) {
        QJsonArray list;
        for (const Id id : m_installed[call.me])
            list << record(m_packs.at(id));
        return list;
    });
    router.add("GET", "/sticker-packs/catalog", [this](const Call &) { return catalog(); });
    router.add("GET", "/sticker-packs/{pack}/stickers", [this](const Call &call) { return stickers(pack(call)); });
    router.add("POST", "/sticker-packs/{pack}/install", [this](const Call &call) {
        const Id id = pack(call).id;
        // install() appends without looking, so this check keeps a pack from standing twice in the
        // user's list.
        if (!m_installed[call.me].contains(id))
            install(id, call.me);
        return Answer();
    });
    router.add("DELETE", "/sticker-packs/{pack}/uninstall", [this](const Call &call) {
        m_installed[call.me].removeAll(pack(call).id);
        return Answer();
    });
    router.add("POST", "/sticker-packs/import", [this](const Call &call) { return startImport(call); });
    router.add("GET", "/sticker-packs/{pack}/import-status", [this](const Call &call) {
        const int progress = pack(call).progress;
        // Progress 50 reads as "processing", 100 as "ready" and -1 as "error", where the number
        // shown is raised to 0.
        const QString status = progress < 0 ? "error" : progress == 100 ? "ready" : "processing";
        return QJsonObject{{"status", status}, {"progress", qMax(0, progress)}};
    });
}

Id Stickers::addPack(const QString &name, const QString &folder, const QString &type, int count)
{
    Pack pack{m_world.newId(), name, folder, type, count};
    for (int i = 0; i < count; ++i) {
        // Each sticker uses up an id though only the first is kept: sticker() computes the others
        // as firstSticker + index. Nothing else may draw an id while this loop runs.
        const Id id = m_world.newId();
        if (i == 0)
            pack.firstSticker = id;
        // The folder picks a start from 0 to 49 and the index counts on from there, so neighbours
        // differ: a start of 12 gives 12, 13, 14.
        const int look = int(qHash(folder) % 50) + i;
        const QString stem = QString("/storage/stickers/%1/%2/sticker").arg(folder).arg(i);
        // The first six animated stickers move the emoji that sticker() reports for them; later
        // ones get a numbered look.
        if (type == u"animated")
            m_world.files->put(stem + ".tgs", gzip(i < emojis.size() ? movingEmoji(emojis[i]) : lottie(look)), "application/gzip");
        if (isPremium(type, i))
            m_world.files->put(stem + "_effect.tgs", gzip(sparks(look)), "application/gzip");
        if (type == u"video")
            m_world.files->put(stem + ".gif", gif(look), "image/gif");
        // Written for each type: it is the sticker itself in a static pack and the thumbnail in
        // the others.
        m_world.files->put(stem + ".webp", face(look, 256), "image/png");
    }
    m_world.files->put("/storage/stickers/" + folder + "/preview_thumb.webp", face(int(qHash(folder) % 50), 128), "image/png");
    m_packs[pack.id] = pack;
    return pack.id;
}

// Leaves out the "/storage/" under which addPack() stores the file: index 2 of an animated pack in
// space_cats gives "stickers/space_cats/2/sticker.tgs".
QString Stickers::path(Id pack, int index) const
{
    const Pack &known = m_packs.at(pack);
    return QString("stickers/%1/%2/sticker.%3").arg(known.folder).arg(index).arg(endings.value(known.type));
}

const Stickers::Pack &Stickers::pack(const Call &call) const
{
    const auto found = m_packs.find(call.id("pack"));
    if (found == m_packs.end())
        throw Refusal(404, "Pack not found");
    return found->second;
}

QJsonObject Stickers::record(const Pack &pack) const
{
    return {{"id", pack.id}, {"name", pack.name}, {"tg_name", pack.folder}, {"sticker_type", pack.type},
            {"preview_image", "stickers/" + pack.folder + "/preview_thumb.webp"}, {"sticker_count", pack.count},
            {"premium_count", pack.type == u"animated" ? pack.count / 4 : 0}, {"is_public", true}, {"age_restricted", pack.isForAdults}};
}

// The index must be below the pack's count, which isn't checked here. Emojis repeat after six, so
// index 7 gets the one at 1.
QJsonObject Stickers::sticker(Id id, int index) const
{
    const Pack &pack = m_packs.at(id);
    const QString stem = QString("stickers/%1/%2/sticker").arg(pack.folder).arg(index);
    const bool hasEffect = isPremium(pack.type, index);
    return {{"id", pack.firstSticker + index}, {"file_path", path(id, index)}, {"thumbnail_path", stem + ".webp"},
            {"gif_path", pack.type == u"video" ? QJsonValue(stem + ".gif") : QJsonValue()}, {"emoji", emojis[index % emojis.size()]},
            {"file_type", endings.value(pack.type)}, {"is_premium", hasEffect},
            {"effect_path", hasEffect ? QJsonValue(stem + "_effect.tgs") : QJsonValue()}};
}

QJsonArray Stickers::stickers(const Pack &pack) const
{
    QJsonArray list;
    for (int i = 0; i < pack.count; ++i)
        list << sticker(pack.id, i);
    return list;
}

bool Stickers::isForAdults(const QString &path) const
{
    // Expects the form that path() gives: in "stickers/space_cats/2/sticker.webp" section 1 is
    // "space_cats". With a leading slash the sections would shift by one.
    const QString folder = path.section('/', 1, 1);
    return std::any_of(m_packs.begin(), m_packs.end(), [&](const auto &pack) { return pack.second.folder == folder && pack.second.isForAdults; });
}

QJsonArray Stickers::catalog() const
{
    QJsonArray list;
    QStringList known;
    for (const auto &[id, pack] : m_packs) {
        QJsonObject entry = record(pack);
        // The right side is evaluated first, so "name" is gone before the reference to "title" is
        // made.
        entry["title"] = entry.take("name");
        list << entry;
        known << pack.folder;
    }
    for (const auto &[folder, title] : outsideSets) {
        // An imported set is already listed as a pack with its id, so it is left out here.
        if (!known.contains(folder))
            list << QJsonObject{{"title", title}, {"tg_name", folder}, {"sticker_count", 6}, {"sticker_type", "static"}};
    }
    return list;
}

QJsonObject Stickers::startImport(const Call &call)
{
    const QString folder = call.text("tg_name");
    // Looking for the folder first keeps a second import from making a second pack, whatever
    // `import` says.
    for (const auto &[id, pack] : m_packs) {
        if (pack.folder == folder)
            return {{"pack_id", id}, {"status", pack.progress == 100 ? "ready" : "processing"}};
    }
    if (import == GivesNoPack)
        return {{"status", "error"}};
    const auto set = std::find_if(outsideSets.begin(), outsideSets.end(), [&](auto &s) { return s.first == folder; });
    // A folder that no outside set has becomes the pack's name as well.
    const Id id = addPack(set == outsideSets.end() ? folder : set->second, folder, "static", 6);
    m_packs[id].progress = 0;
    m_world.deadlines.after(1s, [=, this] { m_packs[id].progress = 50; });
    // `import` is read when the timer fires, not when the import starts, so a change within the 3
    // seconds still decides the outcome.
    m_world.deadlines.after(3s, [=, this] { m_packs[id].progress = import == Fails ? -1 : 100; });
    return {{"pack_id", id}, {"status", "processing"}};
}

}
