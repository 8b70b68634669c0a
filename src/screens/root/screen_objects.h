#pragma once

#include "early_words.h"
#include "root_screen.h"
#include "screens/chat/conversation/open_screens.h"
#include "screens/chat/text/link_opener.h"
#include "screens/shell/diagnostics/diagnostic_tools.h"
#include "web_pages.h"

class SessionProviders;

// What the screens find in their QML engine beside the look: the program's state and a few objects of their own.
class ScreenObjects
{
public:
    ScreenObjects(SessionProviders &providers, Opener &opener);

    void serve(QQmlEngine &engine);             // before it loads anything

    SessionProviders &providers;
    RootScreen root;
    WebPages webPages;
    LinkOpener links;
    OpenScreens openScreens;
    EarlyWords earlyWords{nullptr};
    DiagnosticTools diagnostics;
};
