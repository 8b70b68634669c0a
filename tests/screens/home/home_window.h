#pragma once

#include "kit/test_account.h"
#include "kit/window/stage.h"
#include "database/media_dims_cache.h"
#include "platform/clipboard.h"
#include "providers/account/auth_provider.h"
#include "providers/account/security_provider.h"
#include "providers/chat/chat_settings_provider.h"
#include "screens/chat/conversation/conversation_services.h"
#include "screens/chat/text/link_opener.h"
#include "screens/home/home_services.h"
#include "screens/media/media_image_provider.h"
#include "services/media/app_cache_manager.h"

extern void qml_register_types_Kolta_Screens();

// The signed-in screen of one account, in a window of its own.
class HomeWindow
{
public:
    HomeWindow(standin::Service &service, standin::Id user, QSize size = {900, 640})
        : account(service, user), stage(QStringLiteral("Loader { objectName: 'screen'; anchors.fill: parent }"), size)
    {
        qml_register_types_Kolta_Screens();
        resultOf(account.engine->start());
        resultOf(auth.checkAuth());
        setEngineObject(stage.engine, services);
        setEngineObject(stage.engine, conversations);
        setEngineObject(stage.engine, security);
        setEngineObject(stage.engine, settings);
        setEngineObject(stage.engine, links);
        stage.engine.addImageProvider(QStringLiteral("media"), new MediaImageProvider(media));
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
    void close() { screen().setProperty("source", QUrl()); }

    ChatList &list() { return account.chats().list(); }
    QQuickItem *rowOf(qint64 chat) { return driver().find(QStringLiteral("chat%1").arg(chat)); }      // null: out of sight
    QQuickItem &screen() { return stage.driver.item(QStringLiteral("screen")); }
    WindowDriver &driver() { return stage.driver; }

    TestAccount account;
    ScriptedClipboard clipboard;
    ScriptedBiometrics biometrics;
    const Folders folders = Folders::below(account.home.path(), account.home.path());
    AppCacheManager media{(folders.prepare(), folders)};
    MediaDimsCache dims{account.preferences};
    AuthProvider auth{{account.engine->api, account.engine->device, account.accounts, account.preferences,
                       account.engine->database, dims, account.engine->chatService, account.engine->socket,
                       account.engine->contactEvents, {}}};
    SecurityProvider security{account.secrets, account.accounts, account.preferences, biometrics};
    ChatSettingsProvider settings{account.preferences, [](bool) {}};
    HomeServices services{*account.engine, auth, security, settings, account.preferences, clipboard};
    ConversationServices conversations{services, media, dims};
    ScriptedOpener opener;
    LinkOpener links{opener};
    Stage stage;
};
