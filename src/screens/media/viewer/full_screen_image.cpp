#include "full_screen_image.h"

#include "config/api_config.h"
#include "providers/session_providers.h"
#include "screens/media/media_tile.h"
#include "services/media/media_file_cache.h"
#include "texts/interface_text.h"
#include "utils/background.h"
#include "utils/media_key.h"
#include "widgets/pages/navigator.h"
#include "widgets/toast/app_toast.h"

using namespace Qt::StringLiterals;

void FullScreenImage::show(const QString &address, QObject *host)
{
    MediaTile picture;
    picture.file.type = u"image"_s;
    picture.file.filename = QUrl(address).fileName();
    const QString media = ApiConfig::current().storageUrl + u'/';
    if (!address.startsWith(media)) {
        inBackground(fetchAndShow(address, picture, host));
        return;
    }
    m_pictures.next();
    picture.file.path = address.mid(media.size());
    open(picture);
}

// The viewer itself fetches nothing but the service's media.
QCoro::Task<> FullScreenImage::fetchAndShow(QString address, MediaTile picture, QPointer<QObject> host)
{
    const Turn wanted = m_pictures.next();
    const StagedList &pages = *engineObject<Navigator>(qmlEngine(this))->pages();
    const int page = pages.lastKey();
    const MediaRequest request{.url = address, .key = mediaKeyOf(address), .isForView = true};
    try {
        picture.localPath = co_await engineObject<SessionProviders>(qmlEngine(this))->media.getFile(request);
    } catch (const std::exception &failure) {
        qWarning("[Viewer] picture not fetched: %s", failure.what());
    }
    if (!wanted.isCurrent() || !host || pages.lastKey() != page)        // another page is looked at
        co_return;
    picture.file.localFilePath = picture.localPath;
    if (picture.localPath.isEmpty())
        engineObject<AppToast>(qmlEngine(this))->show(fixedText<"failedToLoadPicture">(), {.isError = true});
    else
        open(picture);
}

void FullScreenImage::open(const MediaTile &picture)
{
    const QVariantList pictures{QVariant::fromValue(picture)};
    engineObject<Navigator>(qmlEngine(this))->showPopup(u"PictureViewer"_s, {{u"pictures"_s, pictures}});
}
