#include "person_copies.h"

#include "chat_provider.h"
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

bool patchList(MessageList &messages, const UserPatch &patch)
{
    bool isChanged = false;
    for (qsizetype i = 0; i < messages.size(); ++i) {
        if (const auto patched = patch.applyToAuthor(*messages.at(i))) {
            messages[i] = std::make_shared<const Message>(*patched);
            isChanged = true;
        }
    }
    return isChanged;
}

bool patchAuthors(MessageStore &store, const UserPatch &patch)
{
    bool isChanged = false;
    for (const qint64 chatId : store.chatIds()) {
        MessageList all = store.getAllMessages(chatId);
        MessageList window = store.getMessages(chatId);
        if (!patchList(all, patch))
            continue;
        patchList(window, patch);
        store.setLists(chatId, all, window);
        isChanged = true;
    }
    return isChanged;
}

} // namespace

ProfileUpdates::Copies personCopies(ChatProvider &chats)
{
    return {
        .patchMembers = [&chats](const UserPatch &patch) { return patchMembers(chats.list(), patch); },
        .patchAuthors = [&chats](const UserPatch &patch) { return patchAuthors(chats.messages(), patch); },
        .notify = [&chats] { chats.notify(); },
        .noteEmojiStatus = [&chats](qint64 userId, const std::optional<EmojiStatus> &status) {
            tell(chats.neighbours().noteEmojiStatus, userId, status);
        },
    };
}
