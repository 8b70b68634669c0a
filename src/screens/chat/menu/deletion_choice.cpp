/*
 * Works out for whom a message can be deleted, and what an album loses with some of its parts.
 * AlbumLoss gathers its flags over several calls of add(), one for each part that goes, and
 * label() then puts the sum into words.
 */
#include "deletion_choice.h"

#include "l10n/texts.h"

// An album shows the reactions to its first part, and the text of the first one that has any.
void AlbumLoss::add(qint64 partId, const MessageList &album)
{
    // If parts 2 and 3 both have text, the loss of 2 counts and that of 3 doesn't.
    const auto captioned = std::find_if(album.begin(), album.end(), [](const MessagePtr &part) { return !part->text.isEmpty(); });
    text |= captioned != album.end() && (*captioned)->id == partId;
    reactions |= !album.isEmpty() && album.first()->id == partId && !album.first()->reactions.isEmpty();
}

QString AlbumLoss::label(const Texts &texts) const
{
    if (text && reactions)
        return texts.get<"albumTextAndReactionsGo">();
    return text ? texts.get<"albumTextGoes">() : reactions ? texts.get<"albumReactionsGo">() : QString();
}

DeletionChoice DeletionChoice::of(const Message &message, const Chat &chat, std::optional<qint64> myUserId, int photos)
{
    DeletionChoice choice;
    choice.isMine = myUserId == message.userId;
    choice.isSingle = chat.isSelfChat(myUserId);
    choice.isForEveryone = choice.isMine || chat.isPersonal() || (chat.isGroup() && chat.isAdmin());
    choice.photos = photos;
    return choice;
}
