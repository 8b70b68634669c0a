/*
 * Remembers a ratio for each media key, in memory and as JSON in the preferences. The first get()
 * or put() loads the stored pairs, while peek() sees only what is already there. m_ratios answers
 * the lookups and m_keys, which holds the same keys, keeps their order of arrival, which decides
 * what is dropped first. put() starts a timer that saves the whole list.
 */
#include "media_dims_cache.h"

#include "utils/json.h"

#include <QFileInfo>
#include <QSet>

using namespace std::chrono_literals;

static const QString storedUnder = QStringLiteral("kolta.media_dims_cache.v1");
static const QString filmsAreUpright = QStringLiteral("kolta.media_dims_cache.films_upright");

static bool isOfFilm(const QString &key)
{
    static const QSet<QString> pictures{"jpg", "jpeg", "png", "gif", "bmp", "webp", "heic", "heif"};
    // Whatever isn't a known picture counts as a film, also a key without an ending:
    // "kolta_media_5.mp4" does, "kolta_media_5.JPG" doesn't.
    return key.startsWith(QLatin1String("kolta_media_")) && !pictures.contains(QFileInfo(key).suffix().toLower());
}

MediaDimsCache::~MediaDimsCache()
{
    // A save that is still waiting for its timer would be lost otherwise.
    if (m_saving.isActive())
        save();
}

void MediaDimsCache::ensureLoaded()
{
    if (std::exchange(m_isLoaded, true))
        return;
    // A list of pairs: an object would lose the order in which the keys came.
    const QByteArray stored = m_preferences.getString(storedUnder).value_or(QString()).toUtf8();
    const bool knowsFilms = m_preferences.getBool(filmsAreUpright).value_or(false);     // earlier versions noted how they lie
    for (const QJsonValue &pair : QJsonDocument::fromJson(stored).array()) {
        const QString key = pair[0].toString();
        const double ratio = pair[1].toDouble();
        if (ratio > 0 && !m_ratios.contains(key) && (knowsFilms || !isOfFilm(key))) {
            m_ratios.insert(key, ratio);
            m_keys.append(key);
        }
    }
    if (knowsFilms)
        return;
    m_preferences.setBool(filmsAreUpright, true);
    // Without this the films skipped above would still be stored, and the next start, finding the
    // flag set, would take them in.
    if (!stored.isEmpty())
        save();
}

std::optional<double> MediaDimsCache::get(const QString &key)
{
    ensureLoaded();
    return peek(key);
}

std::optional<double> MediaDimsCache::peek(const QString &key) const
{
    const auto found = m_ratios.constFind(key);
    return found != m_ratios.constEnd() ? std::optional(*found) : std::nullopt;
}

void MediaDimsCache::put(const QString &key, double ratio)
{
    ensureLoaded();                         // what is saved later must hold the earlier shapes too
    // Written this way round to turn away NaN as well, which `ratio <= 0` would let through.
    if (!(ratio > 0) || peek(key) == ratio)
        return;
    if (!m_ratios.contains(key))
        m_keys.append(key);
    m_ratios.insert(key, ratio);
    // A known key that gets a new ratio keeps its old place, so it isn't spared for being fresh.
    if (m_keys.size() > capacity)
        m_ratios.remove(m_keys.takeFirst());
    // A running timer isn't started again, so a steady stream of changes can't put off the save.
    if (!m_saving.isActive())
        m_saving.start(2s, [this] { save(); });
    announce();
}

void MediaDimsCache::clearAll()
{
    // Counts as loaded from here on, and the stopped timer can't write after the removal.
    m_isLoaded = true;
    m_ratios.clear();
    m_keys.clear();
    m_saving.stop();
    m_preferences.remove(storedUnder);
    announce();
}

void MediaDimsCache::save()
{
    QJsonArray pairs;
    for (const QString &key : m_keys)
        pairs.append(QJsonArray{key, m_ratios.value(key)});
    m_preferences.setString(storedUnder, QString::fromUtf8(json::compact(pairs)));
}

void MediaDimsCache::announce()
{
    if (std::exchange(m_isAnnouncing, true))
        return;
    QMetaObject::invokeMethod(this, [this] {
        // Reset before the signal, so that a change made in a slot is announced again.
        m_isAnnouncing = false;
        emit changed();
    }, Qt::QueuedConnection);
}
