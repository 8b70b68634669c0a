/*
 * Opens the photo editor in one of two crop dialogs and waits for the path it delivers. Both entry
 * points share cut() and differ in dialog, file prefix and output settings.
 */
#include "circle_crop_dialog.h"

#include "photo_editing.h"

using namespace Qt::Literals::StringLiterals;

static QCoro::Task<QString> cut(Navigator &navigator, QString dialog, PhotoToEdit photo, ImageGeneration output)
{
    PhotoEditing *editing = PhotoEditing::show(navigator, dialog, photo, {.imageGeneration = output});
    // An unreadable photo fails the editing, so that the wait below ends.
    QObject::connect(editing, &PhotoEditing::stateChanged, editing, [editing] {
        if (editing->state() == PhotoEditing::Unreadable)
            editing->fail("the photo can't be opened");
    });
    // Copied out, so that the wait doesn't go through the editing object.
    const Deferred<QString> result = editing->result;
    co_return co_await result;
}

QCoro::Task<QString> CircleCropDialog::show(Navigator &navigator, QString folder, QString imagePath)
{
    return cut(navigator, u"CircleCropDialog"_s, {imagePath, folder, u"avatar_"_s}, {.quality = 85, .bounds = {1024, 1024}});
}

QCoro::Task<QString> PortraitCropDialog::show(Navigator &navigator, QString folder, QString imagePath)
{
    return cut(navigator, u"PortraitCropDialog"_s, {imagePath, folder, u"photo_"_s}, {.quality = 90});
}
