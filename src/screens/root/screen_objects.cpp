#include "screen_objects.h"

#include "providers/session_providers.h"
#include "screens/chat/recipients/forwarding.h"
#include "screens/media/media_image_provider.h"

extern void qml_register_types_Kolta_Screens();
[[gnu::used]] static void (*const module)() = qml_register_types_Kolta_Screens;      // or the linker drops the module

ScreenObjects::ScreenObjects(SessionProviders &providers, Opener &opener)
    : providers(providers), root(providers.auth, providers.security), webPages(opener), links(opener),
      openScreens(providers)
{
}

void ScreenObjects::serve(QQmlEngine &engine)
{
    setEngineObject(engine, providers);
    setEngineObject(engine, root);
    setEngineObject(engine, webPages);
    setEngineObject(engine, links);
    setEngineObject(engine, openScreens);
    setEngineObject(engine, *new Forwarding(engine, providers));
    engine.addImageProvider(QStringLiteral("media"), new MediaImageProvider(providers.media));
}
