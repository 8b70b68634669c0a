#include "deletion_choice.h"

DeletionChoice DeletionChoice::of(const Message &message, const Chat &chat, std::optional<qint64> myUserId, int photos)
{
    DeletionChoice choice;
    choice.isMine = myUserId == message.userId;
    choice.isSingle = chat.isSelfChat(myUserId);
    choice.isForEveryone = choice.isMine || chat.isPersonal() || (chat.isGroup() && chat.isAdmin());
    choice.photos = photos;
    return choice;
}
