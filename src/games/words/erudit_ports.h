#pragma once

#include "providers/games/games.h"
#include "widgets/toast/app_toast.h"

#include <QPointer>

class NicknameProvider;

// What the word game's page works with. All of it outlives the page.
struct EruditPorts
{
    Games *games = nullptr;
    NicknameProvider *nicknames = nullptr;
    QPointer<AppToast> toast = {};

    // Above the player's letters.
    void tell(const QString &text, ToastOptions options = {}) const
    {
        options.bottomInset = 108;
        if (toast)
            toast->show(text, options);
    }
};
