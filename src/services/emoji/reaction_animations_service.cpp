/*
 * Keeps a folder of animation files in step with the list that the service offers. sync first
 * reads the manifest, then compare fetches the list, and update downloads what has another hash or
 * is missing on the disk. The manifest is written and changed emitted only if the index of chips
 * or effects became different. Disk work runs as jobs of m_disk that hold copies of what they
 * need, while the two indexes are changed outside them. A Turn of m_life, taken before waiting,
 * tells afterwards whether the result still counts.
 */
#include "reaction_animations_service.h"

#include "config/api_config.h"
#include "platform/folders.h"
#include "services/transport/api_service.h"
#include "services/transport/media_download.h"
#include "utils/background.h"
#include "utils/debug_log_service.h"
#include "utils/json.h"
#include "utils/whole_file.h"

#include <QDir>
#include <QJsonDocument>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

// "2764_fe0f.json": all code points, so that no two emoji share a file.
QString fileName(const QString &emoji, const QString &ending)
{
    QStringList points;
    // toUcs4 joins surrogate pairs, so a thumbs-up gives "1f44d" and not its two UTF-16 halves.
    for (const uint point : emoji.toUcs4())
        points.append(QString::number(point, 16));
    return points.join(u'_') + ending;
}

QByteArray contentOf(const QString &path)
{
    QFile file(path);
    // A file that can't be opened looks like an empty one, which isAnimation refuses.
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

bool write(const QString &path, const QByteArray &content)
{
    QDir().mkpath(QFileInfo(path).path());
    return WholeFile(path).put(content);
}

// A page that says what went wrong comes with status 200, too.
bool isAnimation(const QByteArray &content)
{
    // Trimmed first, so that blank lines before the "<" of a page don't hide it, and a file of
    // mere white space counts as empty.
    const QByteArray text = content.trimmed();
    return !text.isEmpty() && !text.startsWith('<');
}

QJsonValue orNull(const QString &text)
{
    // A QJsonValue made from a null QString is a string, so without this a hash that was never
    // told would be stored as an empty one.
    return text.isNull() ? QJsonValue() : QJsonValue(text);
}

} // namespace

ReactionAnimationsService::ReactionAnimationsService(ApiService &api, const Folders &folders)
    : m_api(api), m_folder(folders.documents + "/reaction_animations"_L1), m_temporaryFolder(folders.temporary)
{
}

// What is stored

QCoro::Task<> ReactionAnimationsService::loadFromDisk()
{
    if (!m_loading) {
        // Filled before the reading begins, so that a call made meanwhile finds it and doesn't
        // start a second one. It is never reset, which is why the manifest is read only once.
        m_loading.emplace();
        detail::forward(readManifest(), *m_loading);
    }
    return m_loading->task();
}

QCoro::Task<> ReactionAnimationsService::readManifest()
{
    struct Stored
    {
        EmojiFiles chips, effects;
    };
    const Turn life = m_life.current();
    const auto job = [path = m_folder + "/manifest.json"_L1]() -> std::optional<Stored> {
        const QJsonValue entries = json::parseObject(contentOf(path))["entries"_L1];
        // Without a list the answer is nullopt and the indexes stay as they are. An empty list is
        // a valid answer and replaces them.
        if (!entries.isArray())
            return std::nullopt;
        Stored stored;
        for (const QJsonObject &entry : json::objects(entries.toArray())) {
            const QString emoji = json::text(entry["emoji"_L1]), chip = json::text(entry["path"_L1]);
            const QString effect = json::text(entry["effect_path"_L1]);
            if (emoji.isNull() || chip.isNull())
                continue;
            // Chip and effect are checked apart: an entry whose file has gone is left out, so the
            // next comparison doesn't take its old hash for a present file.
            if (QFile::exists(chip))
                stored.chips.put({emoji, chip, json::text(entry["hash"_L1])});
            if (!effect.isNull() && QFile::exists(effect))
                stored.effects.put({emoji, effect, json::text(entry["effect_hash"_L1])});
        }
        return stored;
    };
    const std::optional<Stored> stored = co_await m_disk.run(job);
    if (!stored || !life.isCurrent())
        co_return;
    m_chips = stored->chips;
    m_effects = stored->effects;
    emit changed();
}

QCoro::Task<> ReactionAnimationsService::writeManifest()
{
    QJsonArray entries;
    for (const EmojiFiles::File &chip : m_chips.all()) {
        // Chips lead here: an effect is written only beside the chip with exactly the same
        // spelling, as readManifest skips entries without a chip's path.
        const EmojiFiles::File effect = m_effects.find(chip.emoji);
        entries.append(QJsonObject{{"emoji", chip.emoji}, {"path", chip.path}, {"hash", orNull(chip.hash)},
                                   {"effect_path", orNull(effect.path)}, {"effect_hash", orNull(effect.hash)}});
    }
    const auto job = [path = m_folder + "/manifest.json"_L1, text = json::compact(QJsonObject{{"entries", entries}})] {
        return write(path, text);
    };
    if (!co_await m_disk.run(job))
        qWarning("the list of reaction animations can't be written");
}

// What the service has

void ReactionAnimationsService::startPeriodicSync()
{
    m_periodic.startRepeating(6h, [this] { inBackground(sync()); });
}

QCoro::Task<> ReactionAnimationsService::sync()
{
    // A second caller returns at once and doesn't wait for the run in progress.
    if (m_isSyncing)
        co_return;
    m_isSyncing = true;
    const Turn life = m_life.current();
    // The known hashes have to be there before comparing. Otherwise files with a hash would be
    // downloaded again, and a manifest read later would overwrite the newer indexes.
    co_await loadFromDisk();
    if (life.isCurrent())
        co_await compare();
    if (life.isCurrent())
        m_isSyncing = false;
}

QCoro::Task<> ReactionAnimationsService::compare()
{
    const Turn life = m_life.current();
    DebugLogService::general(u"reactions: sync start"_s);
    const auto items = co_await fetchList();
    if (!life.isCurrent())
        co_return;
    // A failed request is not the same as an empty list: the empty one goes on and takes all chips
    // out of the index.
    if (!items) {
        DebugLogService::general(u"reactions: sync — manifest=null (network fail)"_s);
        co_return;
    }
    DebugLogService::general(u"reactions: sync got=%1 from server"_s.arg(items->size()));
    const auto list = [folder = m_folder] {
        QSet<QString> paths;
        // filePath() is the folder, a slash and the name, just as the offers below build their
        // paths, so the strings can be compared directly.
        for (const QFileInfo &file : QDir(folder).entryInfoList(QDir::Files))
            paths.insert(file.filePath());
        return paths;
    };
    m_stored = co_await m_disk.run(list);

    QSet<QString> served;
    bool isChanged = false;
    for (const QJsonObject &item : *items) {
        const QString emoji = json::text(item["emoji"_L1]), address = json::text(item["url"_L1]);
        const QString effectAddress = json::filledText(item["effect_url"_L1]);
        if (emoji.isNull() || address.isNull())
            continue;
        const Offer chip{{emoji, m_folder + u'/' + fileName(emoji, u".json"_s), json::text(item["hash"_L1])}, address};
        const Offer effect{{emoji, m_folder + u'/' + fileName(emoji, u"_effect.json"_s), json::text(item["effect_hash"_L1])}, effectAddress};
        // Noted before the download is tried, so that a chip whose update fails keeps its old file
        // and entry.
        served.insert(chip.file.path);
        const bool hasNewChip = co_await update(m_chips, chip, "chip");
        if (!life.isCurrent())
            co_return;
        bool hasNewEffect = false;
        if (effectAddress.isNull())
            hasNewEffect = m_effects.remove(emoji);
        else
            hasNewEffect = co_await update(m_effects, effect, "effect");
        if (!life.isCurrent())
            co_return;
        isChanged = isChanged || hasNewChip || hasNewEffect;
    }
    DebugLogService::general(u"reactions: index chip=%1 effect=%2"_s.arg(m_chips.all().size()).arg(m_effects.all().size()));
    // Loops over a copy, because remove changes the list itself.
    for (const EmojiFiles::File &chip : QList(m_chips.all())) {
        if (!served.contains(chip.path))
            isChanged = m_chips.remove(chip.emoji) || isChanged;
    }
    if (!isChanged)
        co_return;
    co_await writeManifest();
    if (life.isCurrent())
        emit changed();
}

QCoro::Task<std::optional<QList<QJsonObject>>> ReactionAnimationsService::fetchList()
{
    const Turn life = m_life.current();
    const QString token = co_await m_api.token();
    if (!life.isCurrent())
        co_return std::nullopt;
    HttpRequest request{.verb = "GET", .url = QUrl(ApiConfig::current().baseUrl + "/reaction-animations"_L1),
                        .headers = {{"Accept", "application/json"}, {"Content-Type", "application/json"}}, .limit = 8s};
    // Without a token the list is still asked for, just without this header.
    if (!token.isEmpty())
        request.headers.append({"Authorization", "Bearer " + token.toUtf8()});
    DebugLogService::general(u"reactions: GET %1 token=%2"_s.arg(request.url.toString(), token.isEmpty() ? u"NO"_s : u"yes"_s));
    try {
        const HttpAnswer answer = co_await m_http.send(request);
        const QString body = QString::fromUtf8(answer.body);
        DebugLogService::general(u"reactions: GET status=%1 bytes=%2 body=%3"_s
            .arg(QString::number(answer.status), QString::number(body.size()), body.size() > 200 ? body.left(200) + u"..."_s : body));
        // Another status, unreadable JSON and a missing list all end as nullopt, like an exception
        // does, so compare has one kind of failure to handle.
        const auto content = answer.status == 200 ? answer.json() : std::nullopt;
        const auto items = content ? json::listIn(*content, {"items"}) : std::nullopt;
        if (items)
            co_return json::objects(*items);
    } catch (const std::exception &failure) {
        qInfo("the reaction animations were not listed: %s", failure.what());
    }
    co_return std::nullopt;
}

QCoro::Task<bool> ReactionAnimationsService::update(EmojiFiles &files, Offer offer, const char *kind)
{
    const Turn life = m_life.current();
    // A copy from before put, so that its path still tells below whether the emoji had an entry.
    const EmojiFiles::File known = files.find(offer.file.emoji);
    // The same hash is not enough, the file must be there too. With "a1" known and "a1" offered a
    // present file is kept, while "b2" causes a download. If the emoji is unknown and the offer
    // has no hash, both are null and a file left in the folder is adopted.
    if (known.hash == offer.file.hash && m_stored.contains(offer.file.path)) {
        files.put(offer.file);
        co_return known.path.isNull();                      // it was left from an earlier time
    }
    const QString name = QStringLiteral("%1 emoji=%2").arg(QLatin1String(kind), offer.file.emoji);
    DebugLogService::general(u"reactions: DOWNLOAD %1 url=%2"_s.arg(name, offer.address));
    const bool isThere = co_await download(offer.address, offer.file.path);
    if (!life.isCurrent())
        co_return false;
    // The old entry keeps its old hash, so a changed offer still differs at the next comparison
    // and is tried again.
    if (!isThere) {
        DebugLogService::general(u"reactions: DOWNLOAD FAIL "_s + name);
        co_return false;
    }
    files.put(offer.file);
    DebugLogService::general(u"reactions: OK %1 → %2"_s.arg(name, offer.file.path));
    co_return true;
}

QCoro::Task<bool> ReactionAnimationsService::download(QString address, QString path)
{
    const MediaSource source{{}, m_network, QUrl(address), m_temporaryFolder};
    // deleteLater leaves the deletion to the event loop, so the download isn't destroyed within
    // its own signal if the wait ends there.
    const std::shared_ptr<MediaDownload> download(new MediaDownload(source), std::mem_fn(&QObject::deleteLater));
    Deferred<> over;
    // The slot gets a bare pointer: a shared_ptr held by the download's own connection would keep
    // the download alive.
    connect(download.get(), &MediaDownload::advanced, this, [over, running = download.get()]() mutable {
        if (running->state() == MediaDownload::Complete || running->state() == MediaDownload::Broken)
            over.resolve();
    });
    Timer patience;
    // A download that takes longer than 15 seconds is cancelled. The timer is local, so it ends
    // with this call.
    patience.start(15s, [running = download.get()] { running->cancel(); });
    co_await over;
    if (download->state() != MediaDownload::Complete)
        co_return false;
    const auto keep = [from = download->path(), path] {
        const QByteArray content = contentOf(from);
        // Checked before writing, so that an error page doesn't replace a good animation.
        return isAnimation(content) && write(path, content);
    };
    co_return co_await m_disk.run(keep);
}
