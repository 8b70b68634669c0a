/*
 * Owns what a window's QML elements share. serve() hands most of it to the engine, which has to
 * happen before QML is loaded, and watch() then ties the parts that follow input, attendance and
 * frames to the window.
 */
#pragma once

#include "l10n/texts.h"
#include "l10n/toolkit_texts.h"
#include "spare_time_builder.h"
#include "theme/theme.h"
#include "widgets/lottie/lottie_movies.h"
#include "widgets/emoji/emoji_set.h"
#include "widgets/pages/navigator.h"
#include "widgets/pictures/recent_pictures.h"
#include "widgets/text/emoji_pictures.h"
#include "widgets/toast/app_toast.h"
#include "widgets/window/attendance.h"
#include "widgets/window/keyboard_focus.h"
#include "widgets/window/last_tap.h"
#include "widgets/window/reaction_flight.h"
#include "widgets/window/sticker_effects.h"

// What the shared elements rely on, one set for each window: theme, texts, toasts and the like.
struct Look
{
    Look(Preferences &preferences, SystemAppearance &appearance);
    void serve(QQmlEngine &engine);
    // The window must belong to a QML engine, as the builder asks for that engine and uses it
    // unchecked.
    void watch(QQuickWindow &window);

    // Members are built in this order and destroyed in reverse, so each stays below what it is
    // given: theme below themeProvider, both kinds of texts below localeProvider, stickerEffects
    // below theme.
    ThemeProvider themeProvider;
    Theme theme;
    LocaleProvider localeProvider;
    Texts texts;
    ToolkitTexts toolkitTexts;
    Navigator navigator{nullptr};
    AppToast toast{nullptr};
    LastTap lastTap{nullptr};
    KeyboardFocus keyboardFocus{nullptr};
    Attendance attendance{nullptr};
    EmojiPictures emojiPictures{nullptr};
    EmojiSet emojiSet;
    RecentPictures recentPictures{nullptr};
    LottieMovies lottieMovies{nullptr};
    ReactionFlight reactionFlight{nullptr};
    StickerEffects stickerEffects{theme};
    SpareTimeBuilder builder;
};
