/*
 * Sends a story's photo through the photo editor and keeps the edited file as its new path.
 * openEditor waits for the result, and a further edit starts from the last path.
 */
#include "story_photo.h"

#include "platform/folders.h"
#include "providers/session_providers.h"
#include "screens/media/editor/photo_editing.h"
#include "utils/background.h"
#include "widgets/pages/navigator.h"

using namespace Qt::StringLiterals;

void StoryPhoto::edit()
{
    // One editor at a time: further calls are ignored until openEditor resets the flag.
    if (!std::exchange(m_isEdited, true))
        inBackground(openEditor());
}

QCoro::Task<> StoryPhoto::openEditor()
{
    const Turn life = m_life.current();
    const PhotoToEdit photo{m_path, engineObject<SessionProviders>(qmlEngine(this))->folders.temporary, u"story_edited_"_s};
    const PhotoEditorConfigs configs = koltaPhotoEditorConfigs(0.4, {.quality = 92, .bounds = {3072, 3072}});
    const PhotoEditing *editing = PhotoEditing::show(*engineObject<Navigator>(qmlEngine(this)), u"PhotoEditor"_s, photo, configs);
    // Closes the editor's work if this object goes first.
    connect(this, &QObject::destroyed, editing, &PhotoEditing::cancel);
    const Deferred<QString> result = editing->result;
    const QString path = co_await result;
    if (!life.isCurrent())
        co_return;
    m_isEdited = false;
    if (!path.isNull()) {
        m_path = path;
        m_wasEdited = true;
        // A null path leaves an earlier edit standing; only without one is the photo abandoned.
        emit changed();
    } else if (!m_wasEdited) {
        emit abandoned();
    }
}
