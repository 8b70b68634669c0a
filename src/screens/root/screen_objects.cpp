#include "screen_objects.h"

#include "providers/session_providers.h"
#include "screens/account/phone/phone_flow.h"
#include "screens/chat/conversation/refusal_notices.h"
#include "screens/chat/recipients/forwarding.h"
#include "screens/media/media_image_provider.h"
#include "screens/settings/account_switches.h"
#include "screens/stories/viewer/story_viewer.h"
#include "services/transport/api_exception.h"
#include "utils/media_key.h"
#include "widgets/lottie/lottie_movies.h"
#include "widgets/pages/navigator.h"
#include "widgets/toast/app_toast.h"

extern void qml_register_types_Kolta_Screens();
[[gnu::used]] static void (*const module)() = qml_register_types_Kolta_Screens;      // or the linker drops the module

namespace {
QCoro::Task<QString> fetchAnimation(MediaFileCache &media, QString url)
{
    try {
        const MediaRequest request{.url = url, .key = mediaKeyOf(url), .kind = DownloadKind::Picture, .isForView = true};
        co_return co_await media.getFile(request);
    } catch (const ApiException &refusal) {
        throw std::runtime_error("http " + std::to_string(refusal.status.value_or(0)));
    }
}
}

ScreenObjects::ScreenObjects(SessionProviders &providers, Opener &opener)
    : providers(providers), root(providers.auth, providers.security), webPages(opener), links(opener),
      openScreens(providers), diagnostics(providers)
{
}

void ScreenObjects::serve(QQmlEngine &engine)
{
    setEngineObject(engine, providers);
    setEngineObject(engine, root);
    setEngineObject(engine, webPages);
    setEngineObject(engine, links);
    setEngineObject(engine, openScreens);
    setEngineObject(engine, earlyWords);
    setEngineObject(engine, diagnostics);
    setEngineObject(engine, *new Forwarding(engine, providers));
    setEngineObject(engine, *new PhoneFlow(engine, providers));
    setEngineObject(engine, *new StoryViewer(providers, *engineObject<Navigator>(&engine), *engineObject<AppToast>(&engine), &engine));
    setEngineObject(engine, *new AccountSwitches(engine, providers));
    new RefusalNotices(engine, providers);
    engineObject<LottieMovies>(&engine)->fetch = [&media = providers.media](QString url) { return fetchAnimation(media, url); };
    engine.addImageProvider(QStringLiteral("media"), new MediaImageProvider(providers.media));
}
