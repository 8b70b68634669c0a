#pragma once

#include "kit/test_providers.h"
#include "kit/window/stage.h"
#include "kit/window/window_look.h"
#include "providers/account/auth_provider.h"
#include "providers/account/security_provider.h"
#include "providers/chat/chat_settings_provider.h"
#include "providers/chat/list/chat_list.h"
#include "screens/root/screen_objects.h"
#include "services/voice/transcript_service.h"

// The signed-in screen of one account, in a window of its own.
class HomeWindow
{
public:
    HomeWindow(standin::Service &service, standin::Id user, QSize size = {900, 640})
        : account(service, user), stage(QStringLiteral("Loader { objectName: 'screen'; anchors.fill: parent }"), size)
    {
        resultOf(account.engine->start());
        resultOf(providers.all.transcripts.init());
        resultOf(providers.all.auth.checkAuth());
        screens.serve(stage.engine);
    }
    HomeWindow(standin::Service &service, standin::Id user, const WindowLook &look) : HomeWindow(service, user, look.size)
    {
        look.wear(stage.look);
    }
    ~HomeWindow() { close(); }

    void open()                                             // as after a sign-in
    {
        screen().setProperty("source", QUrl(QStringLiteral("qrc:/qt/qml/Kolta/Screens/HomeScreen.qml")));
    }
    void openAndLoad()
    {
        open();
        waitUntil([this] { return account.isOnline() && !list().isLoadingChats() && list().selfChat(); });
    }
    void openChat(standin::Id chat)                         // with the screen, when that isn't there yet
    {
        if (screen().property("source").toUrl().isEmpty())
            openAndLoad();
        driver().click(chat == list().selfChat()->id ? QStringLiteral("selfChat") : QStringLiteral("chat%1").arg(chat));
        driver().item(QStringLiteral("chatScreen"));
        pass(700);                                                  // its messages have their places
    }
    void close() { screen().setProperty("source", QUrl()); }

    ChatList &list() { return account.chats().list(); }
    QQuickItem *rowOf(qint64 chat) { return driver().find(QStringLiteral("chat%1").arg(chat)); }      // null: out of sight
    QQuickItem &screen() { return m_screen; }
    WindowDriver &driver() { return stage.driver; }

    TestAccount account;
    TestProviders providers{account};
    SecurityProvider &security = providers.all.security;
    ChatSettingsProvider &settings = providers.all.chatSettings;
    ScreenObjects screens{providers.all, account.machine.opener};
    Stage stage;

private:
    QQuickItem &m_screen = stage.driver.item(QStringLiteral("screen"));     // also while a page lies over it
};
