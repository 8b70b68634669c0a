#pragma once

#include "platform/machine.h"
#include "platform/preferences.h"
#include "providers/chat/chat_settings_provider.h"
#include "screens/chat/text/link_opener.h"
#include "services/media/app_cache_manager.h"
#include "services/media/desktop_media_tools.h"
#include "widgets/engine/look.h"

#include <QQmlApplicationEngine>
#include <QQuickWindow>

// The whole program: every object, in the order in which they build on each other. A process may hold several,
// each with a home of its own. Needs the application object.
class Program
{
public:
    explicit Program(Machine machine);

    void openWindow();
    QQuickWindow &window() const { return *m_window; }

private:
    Machine m_machine;
    Preferences m_preferences;
    AppCacheManager m_mediaCache;
    DesktopMediaTools m_mediaTools;

    Look m_look;
    ChatSettingsProvider m_chatSettings;
    LinkOpener m_linkOpener;
    QQmlApplicationEngine m_engine;             // goes before all that its screens read
    QQuickWindow *m_window = nullptr;
};
