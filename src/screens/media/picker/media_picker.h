/*
 * Declares the object behind the picker's popup, which QML creates and drives. QML reads the
 * state, titles, albums and selection through properties that share the signal changed(), and
 * calls the invokable methods for what the user does. Lists, fetching and the camera preview are
 * separate objects that the picker owns and exposes as constant pointers. The outcome leaves
 * through the deferred result in the request, and picked() tells the popup that there is one.
 */
#pragma once

#include "asset_fetch.h"
#include "asset_list.h"
#include "inline_camera.h"
#include "media_picker_result.h"
#include "screens/media/camera/camera_result.h"

#include <QQmlParserStatus>

class QQmlEngine;

// The user takes photos or videos from their albums or the camera, or asks for a place instead.
//
//   const auto picked = co_await MediaPicker::show(engine);
class MediaPicker : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(MediaPickerRequest request MEMBER m_request WRITE setRequest NOTIFY requestChanged)
    Q_PROPERTY(State state MEMBER m_state NOTIFY changed)
    Q_PROPERTY(QString title READ title NOTIFY changed)
    Q_PROPERTY(QString subtitle READ subtitle NOTIFY changed)
    Q_PROPERTY(QVariantList albums READ albums NOTIFY changed)              // {id, title}
    Q_PROPERTY(QString albumId READ albumId NOTIFY changed)
    Q_PROPERTY(QStringList selected READ selected NOTIFY changed)           // ids, in their order
    Q_PROPERTY(QString caption MEMBER m_caption NOTIFY captionChanged)
    Q_PROPERTY(AssetList *assets READ assets CONSTANT)
    Q_PROPERTY(AssetFetch *fetching READ fetching CONSTANT)
    Q_PROPERTY(InlineCamera *camera READ camera CONSTANT)

public:
    // Loading lasts until an album's first page is there, and comes back with each change of
    // album. NoPermission is set when access is refused.
    enum State { Loading, Grid, NoPermission };
    Q_ENUM(State)

    using QObject::QObject;
    ~MediaPicker() override { m_request.result.resolve(std::nullopt); }         // unless there is one

    // Gives nullopt when the user leaves without a choice.
    static QCoro::Task<std::optional<MediaPickerResult>> show(QQmlEngine &engine, int maxSelection = 1, bool offersLocation = true);

    // Creates the list, the fetch and the camera, so the getters below give null before it has
    // run.
    void classBegin() override;
    void componentComplete() override;

    Q_INVOKABLE void loadMore();
    Q_INVOKABLE void showAlbum(const QString &id);
    // Removes the tile if it is selected, otherwise adds it while there are fewer than
    // maxSelection.
    Q_INVOKABLE void toggle(const AssetTile &tile);
    Q_INVOKABLE void press(const AssetTile &tile);              // sends it at once while nothing is selected
    Q_INVOKABLE void send() { sendSelected(); }
    Q_INVOKABLE void takeShot(const CameraResult &shot);
    Q_INVOKABLE void requestLocation();
    Q_INVOKABLE void openSettings();
    Q_INVOKABLE void leave();                                   // the picker closes

    // Replaces the whole request, including the deferred result that the caller of show() waits
    // for, so it has to be set before anything is picked.
    void setRequest(const MediaPickerRequest &request)
    {
        m_request = request;
        emit requestChanged();
    }
    QString title() const;
    QString subtitle() const;
    QVariantList albums() const;
    // Null while no album is shown.
    QString albumId() const { return m_album ? m_album->id : QString(); }
    QStringList selected() const;
    AssetList *assets() const { return m_assets.get(); }
    AssetFetch *fetching() const { return m_fetching.get(); }
    InlineCamera *camera() const { return m_camera.get(); }

signals:
    void changed();
    void requestChanged();
    void captionChanged();
    void picked();

private:
    QCoro::Task<> start();
    QCoro::Task<> showNow(PhotoAlbum album);
    QCoro::Task<> sendSelected();
    QCoro::Task<> sendAtOnce(PhotoAsset asset);
    // The one way out with a result, for files, shots and a location alike.
    void finish(const MediaPickerResult &result);

    MediaPickerRequest m_request;
    // Belongs to the session's providers, not to the picker; null until classBegin().
    PhotoLibrary *m_library = nullptr;
    std::unique_ptr<AssetList> m_assets;
    std::unique_ptr<AssetFetch> m_fetching;
    std::unique_ptr<InlineCamera> m_camera;
    State m_state = Loading;
    QList<PhotoAlbum> m_albums;
    // Set as soon as an album is chosen, before its assets are there, so title and albumId change
    // at once.
    std::optional<PhotoAlbum> m_album;
    // Whole assets, not ids, so the selection outlasts a change of album, when AssetList drops its
    // own.
    QList<PhotoAsset> m_selected;
    QString m_caption;
    // Moved on by leave(). The coroutines compare it after waiting and stop if the picker has been
    // left.
    Turns m_life;
};
