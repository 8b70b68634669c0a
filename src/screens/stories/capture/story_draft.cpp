/*
 * Builds the upload's result from the draft: a caption of nothing but white space becomes a null
 * string, and hidden users become ids.
 */
#include "story_draft.h"

#include "models/user.h"

StoryEditResult StoryDraft::resultFor(const QString &path) const
{
    const QString caption = m_caption.trimmed();
    StoryEditResult result{.path = path, .caption = caption.isEmpty() ? QString() : caption, .archiveInProfile = m_archiveInProfile};
    for (const QVariant &user : m_hiddenFrom)
        result.hiddenFromUserIds.append(user.value<User>().id);
    return result;
}
