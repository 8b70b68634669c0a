/*
 * Runs the picker from its popup to its result. show() opens the popup with a request and waits
 * for the request's result, which finish() or leave() resolves. After the QML properties are set,
 * start() asks for access, shows the first album and then starts the camera. Picked assets go
 * through AssetFetch, and only files that were really obtained lead to finish(). leave() ends
 * m_life, so that coroutines still waiting stop at their next check.
 */
#include "media_picker.h"

#include "providers/session_providers.h"
#include "texts/interface_text.h"
#include "theme/motion.h"
#include "utils/background.h"
#include "widgets/engine/engine_object.h"
#include "widgets/pages/navigator.h"

using namespace Qt::StringLiterals;

QCoro::Task<std::optional<MediaPickerResult>> MediaPicker::show(QQmlEngine &engine, int maxSelection, bool offersLocation)
{
    const MediaPickerRequest request{.maxSelection = maxSelection, .offersLocation = offersLocation};
    engineObject<Navigator>(&engine)->showPopup(u"CustomMediaPicker"_s, {{u"request"_s, QVariant::fromValue(request)}});
    // Suspends until the popup resolves the request, with nullopt when the user leaves without
    // picking.
    co_return co_await request.result;
}

void MediaPicker::classBegin()
{
    // These objects are made here, before QML evaluates the bindings, because their properties are
    // CONSTANT: a null read at first would never be replaced.
    SessionProviders &providers = *engineObject<SessionProviders>(qmlEngine(this));
    m_library = &providers.photos;
    m_assets = std::make_unique<AssetList>(providers.photos);
    m_fetching = std::make_unique<AssetFetch>(providers.photos);
    m_camera = std::make_unique<InlineCamera>(providers.cameras);
}

void MediaPicker::componentComplete()
{
    // Waits for this point so that the request and the other properties from QML are set.
    inBackground(start());
}

QCoro::Task<> MediaPicker::start()
{
    const Turn life = m_life.current();
    const PhotoLibrary::Access access = co_await m_library->requestAccess();
    if (!life.isCurrent())
        co_return;
    // Without access the state stays NoPermission and the camera isn't started either.
    if (access == PhotoLibrary::Refused) {
        m_state = NoPermission;
        emit changed();
        co_return;
    }
    const QList<PhotoAlbum> albums = co_await m_library->albums();
    if (!life.isCurrent())
        co_return;
    m_albums = albums;
    if (albums.isEmpty()) {
        // With no album there is nothing to load: the grid is empty, title() falls back to its
        // general text, and the camera still starts.
        m_state = Grid;
        emit changed();
    } else {
        co_await showNow(albums.first());
        if (!life.isCurrent())
            co_return;
    }
    m_camera->startIn(milliseconds(Motion::sheetStyle().duration));     // it takes a moment that the rising sheet would show
}

// Albums

QString MediaPicker::title() const
{
    if (!m_album)
        return fixedText<"photoGallery">();
    return m_album->name.isEmpty() ? fixedText<"allMedia">() : m_album->name;
}

QString MediaPicker::subtitle() const
{
    return m_selected.isEmpty() ? fixedText<"pressPhotoOrVideo">() : fixedText<"selectedOf">().arg(m_selected.size()).arg(m_request.maxSelection);
}

QVariantList MediaPicker::albums() const
{
    QVariantList albums;
    for (const PhotoAlbum &album : m_albums)
        albums.append(QVariantMap{{u"id"_s, album.id}, {u"title"_s, album.name.isEmpty() ? fixedText<"allMedia">() : album.name}});
    return albums;
}

void MediaPicker::showAlbum(const QString &id)
{
    const auto album = std::find_if(m_albums.begin(), m_albums.end(), [&](const PhotoAlbum &album) { return album.id == id; });
    // An unknown id is ignored.
    if (album != m_albums.end())
        inBackground(showNow(*album));
}

QCoro::Task<> MediaPicker::showNow(PhotoAlbum album)
{
    const Turn life = m_life.current();
    m_album = album;
    m_state = Loading;
    emit changed();
    co_await m_assets->show(album);
    // AssetList::show() also returns normally when another album has replaced this one. Without
    // the comparison, the replaced call would announce Grid while the new album is still loading.
    if (!life.isCurrent() || m_album != album)
        co_return;
    m_state = Grid;
    emit changed();
}

void MediaPicker::loadMore()
{
    inBackground(m_assets->loadMore());
}

// What is picked

QStringList MediaPicker::selected() const
{
    QStringList ids;
    for (const PhotoAsset &asset : m_selected)
        ids.append(asset.id);
    return ids;
}

void MediaPicker::toggle(const AssetTile &tile)
{
    const qsizetype before = m_selected.size();
    m_selected.removeIf([&](const PhotoAsset &asset) { return asset.id == tile.asset.id; });
    // An unchanged size means that the asset wasn't selected before. With 3 of 3 selected, a
    // selected tile is removed and leaves 2, while a fourth one is ignored. An added asset goes to
    // the end, which keeps the order of selection.
    if (m_selected.size() == before && before < m_request.maxSelection)
        m_selected.append(tile.asset);
    emit changed();
}

void MediaPicker::press(const AssetTile &tile)
{
    if (m_selected.isEmpty())
        sendAtOnce(tile.asset);
    else
        toggle(tile);
}

QCoro::Task<> MediaPicker::sendSelected()
{
    const Turn life = m_life.current();
    if (m_selected.isEmpty())
        co_return;
    const std::optional<QStringList> files = co_await m_fetching->fetch(m_selected);
    // No value means that the fetch was cancelled or replaced, an empty list that no file could be
    // had. In both cases the picker stays open with its selection.
    if (!life.isCurrent() || !files || files->isEmpty())
        co_return;
    const QString caption = m_caption.trimmed();
    // Trimming blanks can leave an empty string that isn't null, but the result promises null for
    // no caption.
    finish({.files = *files, .caption = caption.isEmpty() ? QString() : caption, .fromSelection = true});
}

QCoro::Task<> MediaPicker::sendAtOnce(PhotoAsset asset)
{
    const Turn life = m_life.current();
    const QList<PhotoAsset> assets{asset};
    const std::optional<QStringList> files = co_await m_fetching->fetch(assets);
    // The selection and the caption play no part here. isVideo can be told because there is just
    // this one asset.
    if (life.isCurrent() && files && !files->isEmpty())
        finish({.files = {files->first()}, .isVideo = asset.type == PhotoAsset::Video});
}

void MediaPicker::takeShot(const CameraResult &shot)
{
    finish({.files = {shot.file}, .caption = shot.caption, .fromCamera = true, .isVideo = shot.isVideo});
}

void MediaPicker::requestLocation()
{
    finish({.locationRequested = true});
}

void MediaPicker::finish(const MediaPickerResult &result)
{
    // Resolved before the signal, so the result is already there when a listener closes the picker
    // and leave() resolves with nullopt.
    m_request.result.resolve(result);
    emit picked();
}

void MediaPicker::openSettings()
{
    m_library->openSettings();
}

void MediaPicker::leave()
{
    // Ends the life first, so that a send that is waiting for its files can't call finish() after
    // the cancel.
    m_life.next();
    m_fetching->cancel();
    m_camera->release();
    m_request.result.resolve(std::nullopt);
}
