/*
 * Loads what a tile and an album's cover show from the session's photo library. The setters start
 * the loading and return at once; the results come later, each with its own changed(). Every load
 * holds a turn and drops its result when another tile or album has been set meanwhile, so an
 * object that is used again doesn't get the picture of its former content.
 */
#include "asset_thumbnail.h"

#include "providers/session_providers.h"
#include "utils/time_text.h"
#include "widgets/engine/engine_object.h"

static PhotoLibrary &libraryOf(const QObject *object)
{
    return engineObject<SessionProviders>(qmlEngine(object))->photos;
}

void AssetThumbnail::setTile(const AssetTile &tile)
{
    // Setting the same tile again neither loads again nor interrupts a running load.
    if (tile == m_tile)
        return;
    m_tile = tile;
    // Must come before both loads: they take the current turn and share it, so neither makes the
    // other outdated.
    m_turns.next();
    m_duration.clear();                     // the picture stays until the next one is there
    loadPicture();
    if (tile.isVideo())
        loadDuration();
    emit changed();
}

QCoro::Task<> AssetThumbnail::loadPicture()
{
    const Turn turn = m_turns.current();
    QString path;
    try {
        path = co_await libraryOf(this).thumbnail(m_tile.asset);
    } catch (const std::exception &error) {
        qWarning("[CustomMediaPicker] no thumbnail: %s", error.what());
    }
    if (!turn.isCurrent())
        co_return;
    // After a failure the path is null, which also removes the previous tile's picture.
    m_path = path;
    emit changed();
}

QCoro::Task<> AssetThumbnail::loadDuration()
{
    const Turn turn = m_turns.current();
    std::chrono::seconds duration{0};
    try {
        duration = co_await libraryOf(this).duration(m_tile.asset);
    } catch (const std::exception &error) {
        qWarning("[CustomMediaPicker] no duration: %s", error.what());
    }
    if (!turn.isCurrent())
        co_return;
    // After a failure this formats 0 seconds.
    m_duration = time_text::withinHour(duration.count());
    emit changed();
}

void AlbumCover::setAlbumId(const QString &id)
{
    m_albumId = id;
    load();
}

QCoro::Task<> AlbumCover::load()
{
    // Here the load opens the turn itself, as there is only one per album.
    const Turn turn = m_turns.next();
    PhotoLibrary &library = libraryOf(this);
    const PhotoAlbum album{m_albumId, {}};
    try {
        const int count = co_await library.count(album);
        if (!turn.isCurrent())
            co_return;
        // The count is published before the picture, which needs two more answers from the
        // library.
        m_count = count;
        emit changed();
        if (count == 0)
            co_return;
        const QList<PhotoAsset> first = co_await library.assets(album, 0, 1);
        // The list is checked although the count wasn't 0, since the two are asked for one after
        // the other and first() needs an element.
        if (first.isEmpty() || !turn.isCurrent())
            co_return;
        const PhotoAsset asset = first.first();
        const QString path = co_await library.thumbnail(asset);
        if (!turn.isCurrent())
            co_return;
        m_path = path;
        emit changed();
    } catch (const std::exception &error) {
        qWarning("[AlbumTile] Error loading cover: %s", error.what());
    }
}
