#include "account_look.h"

#include "texts/interface_text.h"
#include "utils/dead_media_urls.h"

static QString detailsOf(const QString &handle, bool isQuiet)
{
    const QString quiet = fixedText<"withoutNotifications">();
    if (!isQuiet)
        return handle;
    return handle.isEmpty() ? quiet : handle + QStringLiteral(" · ") + quiet.toLower();
}

AccountLook AccountLook::of(const AccountEntry &account, bool isActive)
{
    const QString handle = account.username.isEmpty() ? account.zid : u'@' + account.username;
    return {.slot = account.slot, .name = account.name, .handle = handle,
            .details = detailsOf(handle, account.notificationsOff), .avatarUrl = DeadMediaUrls::avatarUrl(account.avatar),
            .isQuiet = account.notificationsOff, .isActive = isActive};
}
