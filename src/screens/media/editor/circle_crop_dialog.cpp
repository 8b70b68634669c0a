#include "circle_crop_dialog.h"

#include "photo_editing.h"

using namespace Qt::Literals::StringLiterals;

QCoro::Task<QString> CircleCropDialog::show(Navigator &navigator, QString folder, QString imagePath)
{
    const PhotoToEdit photo{imagePath, folder, u"avatar_"_s};
    const PhotoEditorConfigs configs{.imageGeneration = {.quality = 85, .bounds = {1024, 1024}}};
    PhotoEditing *editing = PhotoEditing::show(navigator, u"CircleCropDialog"_s, photo, configs);
    QObject::connect(editing, &PhotoEditing::stateChanged, editing, [editing] {
        if (editing->state() == PhotoEditing::Unreadable)
            editing->fail("the photo can't be opened");
    });
    const Deferred<QString> result = editing->result;
    co_return co_await result;
}
