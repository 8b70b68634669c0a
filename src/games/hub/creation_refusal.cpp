#include "creation_refusal.h"

#include "texts/interface_text.h"

QString human409(std::optional<int> status, const QString &message)
{
    if (status != 409)
        return {};
    const QString reason = message.toLower();
    if (reason.contains(u"already_in_game") || reason.contains(u"busy"))
        return fixedText<"newGamePlayerBusy">();
    if (reason.contains(u"chat") || reason.contains(u"active_game"))
        return fixedText<"newGameChatBusy">();
    return message.trimmed().isEmpty() ? fixedText<"newGameConflict">() : message;
}
