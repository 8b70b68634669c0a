/*
 * Loads the user's own photos into a list model, and adds, deletes or makes one the main photo. A
 * change goes to the service first; once it is taken, follow() reloads the photos, the chats and
 * the user, so no row is edited by hand. The coroutines can outlast the page, so after an await
 * they go by Errand, QPointer and Turn before they touch members.
 */
#include "own_photos.h"

#include "picture_choice.h"
#include "providers/account/auth_provider.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/session_providers.h"
#include "screens/media/editor/circle_crop_dialog.h"
#include "services/media/media_tools.h"
#include "services/transport/api_service.h"
#include "texts/interface_text.h"
#include "utils/background.h"
#include "widgets/pages/navigator.h"

namespace {

ApiService &apiOf(const QObject *object)
{
    return engineObject<SessionProviders>(qmlEngine(object))->api;
}

// Answers whether the service has it.
QCoro::Task<bool> upload(Errand errand, QString path)
{
    try {
        const QString normalized = co_await errand.providers().mediaTools.normalizeExif(path);
        // normalizeExif() may give no file, and then the original is sent. A file that it did give
        // is deleted when this coroutine ends.
        const PassingFile upright(normalized);
        if (!errand.counts())
            co_return false;
        const QString file = upright.path.isEmpty() ? path : upright.path;
        co_await errand.providers().api.uploadProfilePhoto(file);
        co_return true;
    } catch (const ApiException &refusal) {
        errand.complain(QString::fromUtf8(refusal.what()));
    } catch (const std::exception &failure) {
        qWarning("[Profile] photo not sent: %s", failure.what());
        errand.complain(fixedText<"ownPhotoNotSent">());
    }
    co_return false;
}

} // namespace

void OwnPhotos::classBegin()
{
    inBackground(load());
}

QCoro::Task<> OwnPhotos::load()
{
    // A newer load makes this turn stale, so a slow earlier answer can't overwrite a later list.
    const Turn load = m_loads.next();
    try {
        const QList<QJsonObject> answer = co_await apiOf(this).getMyPhotos();
        QList<OwnPhoto> photos;
        for (const QJsonObject &photo : answer)
            photos.append(OwnPhoto::fromJson(photo));
        if (load.isCurrent())
            m_rows.show(photos);
    } catch (const std::exception &failure) {
        qWarning("[Profile] photos not loaded: %s", failure.what());
    }
    // Reached after a failure too, so the first load ends the loading state either way. Later
    // loads find the flag already false and emit nothing.
    if (load.isCurrent() && std::exchange(m_isLoading, false))
        emit changed();
}

// Static, with a guarded pointer, so that the chats and the user are still refreshed when the page
// has gone.
QCoro::Task<> OwnPhotos::follow(Errand errand, QPointer<OwnPhotos> photos)
{
    if (photos && errand.counts())
        co_await photos->load();
    if (!errand.counts())
        co_return;
    inBackground(errand.providers().chat.list().loadChats());
    inBackground(errand.providers().auth.refreshUser());    // the main photo is the avatar, and no event tells of its end
}

void OwnPhotos::add()
{
    // With five rows the user is told of the limit. Below it, `m_isChoosing` is set only when no
    // upload runs, and a second call while a picture is being chosen does nothing.
    if (m_rows.rowCount() >= m_limit)
        Errand(qmlEngine(this)).complain(fixedText<"tooManyOwnPhotos">());
    else if (!m_isUploading && !std::exchange(m_isChoosing, true))
        inBackground(chooseAndSend());
}

QCoro::Task<> OwnPhotos::chooseAndSend()
{
    const Errand errand(qmlEngine(this));
    const Turn page = m_life.current();
    const QPointer<OwnPhotos> self(this);
    const QString path = co_await chooseAndCutPicture(errand, page, *engineObject<Navigator>(qmlEngine(this)), &PortraitCropDialog::show);
    // Takes over the cut file before the first return, so that it is deleted on each way out, and
    // keeps it until the upload has been awaited.
    const PassingFile cut(path);
    if (!page.isCurrent())
        co_return;
    // Cleared also when the user gave up, or add() would do nothing from then on.
    m_isChoosing = false;
    if (cut.path.isEmpty() || !errand.counts())
        co_return;
    m_isUploading = true;
    emit changed();
    const bool isSent = co_await upload(errand, cut.path);
    if (isSent)
        co_await follow(errand, self);
    if (!page.isCurrent())
        co_return;
    m_isUploading = false;
    emit changed();
}

void OwnPhotos::setMain(qint64 photoId)
{
    inBackground(change(apiOf(this).setMainProfilePhoto(photoId), fixedText<"mainPhotoUpdated">(), fixedText<"plainError">()));
}

void OwnPhotos::remove(qint64 photoId)
{
    inBackground(change(apiOf(this).deleteProfilePhoto(photoId), {}, fixedText<"ownPhotoNotDeleted">()));
}

QCoro::Task<> OwnPhotos::change(QCoro::Task<> request, QString success, QString failure)
{
    const Errand errand(qmlEngine(this));
    const QPointer<OwnPhotos> self(this);
    try {
        co_await request;
    } catch (const std::exception &refusal) {
        qWarning("[Profile] photo not changed: %s", refusal.what());
        errand.complain(failure);
        co_return;
    }
    // Awaited before the message, so the photos have been asked for again by the time success is
    // announced.
    co_await follow(errand, self);
    if (!success.isEmpty())
        errand.say(success);
}
