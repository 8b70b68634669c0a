#include "person_copies.h"

#include "providers/chat/chat_notices.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/list/chat_table.h"
#include "providers/chat/messages/chat_memory.h"
#include "providers/chat/messages/message_store.h"
#include "services/chat/user_patch.h"

namespace {

bool patchMembers(ChatList &list, const UserPatch &patch)
{
    bool isChanged = false;
    for (const ChatPtr &chat : list.chats()) {
        if (const auto patched = patch.applyToMembers(*chat))
            isChanged |= list.patchChat(chat->id, [&](const Chat &) { return *patched; });
    }
    return isChanged;
}

} // namespace

ProfileUpdates::Copies personCopies(ChatProvider &chats)
{
    return {
        .patchMembers = [&chats](const UserPatch &patch) {
            const bool isKnown = chats.memory().patchUserInfo(patch);
            return patchMembers(chats.list(), patch) || isKnown;
        },
        .patchAuthors = [&chats](const UserPatch &patch) { return chats.messages().patchAuthors(patch); },
        .notify = [&chats] { chats.notify(); },
        .noteEmojiStatus = [&chats](qint64 userId, const std::optional<EmojiStatus> &status) {
            emit chats.notices().emojiStatusTold(userId, status);
        },
    };
}
