/*
 * Connects ProfileUpdates to the conversation state by a set of callbacks, so that it needn't know
 * ChatProvider. They hold a reference to the provider, which therefore has to outlive them.
 */
#include "person_copies.h"

#include "providers/chat/chat_notices.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/list/chat_table.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/people/public_profiles.h"
#include "services/chat/user_patch.h"

namespace {

bool patchMembers(ChatList &list, const UserPatches &patches)
{
    bool isChanged = false;
    for (const ChatPtr &chat : list.chats()) {
        // Only chats in which a patch changes a member are written back; the others stay
        // untouched.
        if (const auto patched = withPatchedMembers(*chat, patches))
            isChanged |= list.patchChat(chat->id, [&](const Chat &) { return *patched; });
    }
    return isChanged;
}

} // namespace

ProfileUpdates::Copies personCopies(ChatProvider &chats)
{
    return {
        .patchMembers = [&chats](const UserPatches &patches) {
            bool isKnown = false;
            for (const UserPatch &patch : patches)
                isKnown |= chats.profiles().patchUserInfo(patch);
            // patchMembers() stands first because || would skip it once a fetched profile was
            // known, and the chats would keep the old profile.
            return patchMembers(chats.list(), patches) || isKnown;
        },
        .patchAuthors = [&chats](const UserPatches &patches) { return chats.messages().patchAuthors(patches); },
        .notify = [&chats] { chats.notify(); },
        .noteEmojiStatus = [&chats](qint64 userId, const std::optional<EmojiStatus> &status) {
            emit chats.notices().emojiStatusTold(userId, status);
        },
    };
}
