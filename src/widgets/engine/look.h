#pragma once

#include "l10n/texts.h"
#include "theme/theme.h"
#include "widgets/window/last_tap.h"

// What the shared elements rely on, one set for each window: theme, texts, toasts and the like.
struct Look
{
    Look(Preferences &preferences, SystemAppearance &appearance);
    void serve(QQmlEngine &engine);

    ThemeProvider themeProvider;
    Theme theme;
    LocaleProvider localeProvider;
    Texts texts;
    LastTap lastTap;
};
