/*
 * Turns events about a person's profile into patches and takes them to all copies: first the
 * conversation state through m_copies, then the database and the listeners of m_events. Both
 * handlers end in applyUserPatches().
 */
#include "profile_updates.h"

#include "database/database_service.h"
#include "services/chat/contact_events.h"
#include "services/transport/socket_event.h"
#include "utils/debug_log_service.h"
#include "utils/json.h"

ProfileUpdates::ProfileUpdates(DatabaseService &database, ContactEvents &events, Copies copies)
    : m_database(database), m_events(events), m_copies(std::move(copies))
{
}

void ProfileUpdates::handleUserUpdated(const SocketEvent &event)
{
    const auto patch = UserPatch::fromUpdated(event.data);
    if (!patch || patch->isEmpty())
        return;
    DebugLogService::chat(QStringLiteral("user.updated: %1 avatar=%2")
                              .arg(QString::number(patch->userId), patch->avatarChanged ? "true" : "false"));
    applyUserPatch(*patch);
}

void ProfileUpdates::handleEmojiStatus(const SocketEvent &event)
{
    UserPatch patch;
    patch.userId = json::requiredInt(event.data, "user_id");
    patch.emojiStatus = EmojiStatus::fromJson(event.data["emoji_status"]);
    // Tells a removed status from one that isn't mentioned: without it, an empty emojiStatus would
    // look like no change.
    patch.emojiStatusChanged = true;
    m_copies.noteEmojiStatus(patch.userId, patch.emojiStatus);
    applyUserPatch(patch);
}

void ProfileUpdates::applyUserPatches(const UserPatches &patches)
{
    const bool changedMembers = m_copies.patchMembers(patches);
    // Kept apart from the line above, since joining both with || would skip the authors whenever a
    // member changed.
    const bool changedAuthors = m_copies.patchAuthors(patches);
    for (const UserPatch &patch : patches) {
        // Database and listeners get each patch even if nothing in memory changed. The function
        // holds its own copy of the patch, so it doesn't depend on the loop.
        m_database.patchMessageAuthor(patch.userId, [patch](const User &author) { return patch.apply(author); });
        emit m_events.userPatched(patch);
    }
    if (changedMembers || changedAuthors)
        m_copies.notify();
}
