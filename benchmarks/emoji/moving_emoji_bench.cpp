#include "../measure.h"
#include "../virtual_screen.h"

#include "kit/emoji_host.h"
#include "kit/waiting.h"
#include "kit/window/moving_emojis.h"
#include "kit/window/stage.h"
#include "screens/media/media_image_provider.h"
#include "service/domains/emoji.h"
#include "widgets/lottie/lottie_movies.h"

#include <QApplication>
#include <QLoggingCategory>
#include <QQmlContext>

// As many custom emoji as may move at once, each another one: what the program's thread does for a frame meanwhile, and
// that a window in lite mode draws nothing at all for them.

namespace {

const char scene[] = R"(Grid {
    columns: 12
    Repeater {
        model: emojis
        EmojiStatusIcon { status: modelData; size: emojiSize }
    }
})";

struct Emojis
{
    EmojiHost host{{}};
    QVariantList all;

    explicit Emojis(int count)
    {
        host.service.with([&](standin::World &world) {
            const standin::Id pack = world.emoji->addPack("Faces", QStringList(count, "😀"), standin::Emoji::Moving);
            for (int i = 0; i < count; ++i)
                all.append(QVariant::fromValue(*EmojiStatus::fromJson(world.emoji->emoji(pack, i))));
        });
    }
};

// The work of the program's thread for each frame, in ms.
std::vector<double> watch(QQuickWindow &window, milliseconds time)
{
    std::vector<double> frames;
    double last = double(measure::threadTime()) / 1e6;
    QEventLoop watching;
    QObject::connect(&window, &QQuickWindow::afterAnimating, &watching, [&] {
        const double now = double(measure::threadTime()) / 1e6;
        frames.push_back(now - std::exchange(last, now));
    });
    QTimer::singleShot(time, &watching, &QEventLoop::quit);
    watching.exec();
    std::sort(frames.begin(), frames.end());
    return frames;
}

void measureAt(Emojis &emojis, int size)
{
    using namespace std::chrono_literals;
    Stage stage(scene, {12 * size, 8 * size}, [&](QQmlEngine &engine) {
        engine.addImageProvider("media", new MediaImageProvider(emojis.host.cache));
        engineObject<LottieMovies>(&engine)->fetch = [&](QString url) { return emojis.host.cache.getFile({.url = url}); };
        engine.rootContext()->setContextProperty("emojis", emojis.all);
        engine.rootContext()->setContextProperty("emojiSize", size);
    });
    const int count = int(emojis.all.size());
    const auto moving = [&] { return movingEmojis(*stage.window->contentItem()); };
    if (!waitUntil([&] { return moving() == count; }, 30000))
        std::printf("only %d of them move\n", moving());
    QTest::qWait(1000);
    const std::vector<double> frames = watch(*stage.window, 5s);
    if (frames.empty())
        return void(std::printf("%d emoji of %d pixels: not one frame in 5 seconds\n", count, size));
    std::printf("%d emoji of %d pixels: %.0f frames a second, %.1f ms of the program's thread each, %.1f ms for all but one in a hundred (8 at most)\n",
                count, size, double(frames.size()) / 5, frames[frames.size() / 2], frames[frames.size() * 99 / 100]);
    stage.look.theme.setLite(true);
    QTest::qWait(500);
    std::printf("in lite mode: %d frames in a second (0)\n", int(watch(*stage.window, 1s).size()));
    std::fflush(stdout);
}

} // namespace

int main(int argc, char *argv[])
{
    const VirtualScreen screen;
    QApplication application(argc, argv);
    QLoggingCategory::setFilterRules(QStringLiteral("*.debug=false\n*.info=false"));
    Emojis emojis(MovingPlaces::mostMoving);
    measureAt(emojis, 40);
    measureAt(emojis, 80);                                  // as a dense screen has them: more than fits into the memory for frames
}
