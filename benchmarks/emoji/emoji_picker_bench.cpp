#include "../measure.h"
#include "../virtual_screen.h"

#include "kit/emoji_host.h"
#include "kit/waiting.h"
#include "kit/window/stage.h"
#include "models/emoji/emoji_catalog.h"
#include "screens/media/media_image_provider.h"

#include <QApplication>
#include <QLoggingCategory>

// The picker of all emoji: from the click to the frame that shows it, and what the program's thread does for a frame
// while every emoji passes by whose picture still has to be fetched.

namespace {

constexpr qreal pixelsPerFrame = 4000.0 / 60;

const char scene[] = R"(Item {
    id: scene
    anchors.fill: parent
    property bool isOpen
    Loader {
        objectName: "place"
        width: 350; height: 380
        sourceComponent: scene.isOpen ? picker : undefined
    }
    Component { id: picker; EmojiPicker { objectName: "picker"; focus: true } }
    Button { objectName: "open"; x: 400; text: "Open"; onClicked: scene.isOpen = true }
    Button { objectName: "close"; x: 400; y: 100; text: "Close"; onClicked: scene.isOpen = false }
})";

double open(Stage &stage)
{
    double time = 0;
    QElapsedTimer timer;
    const auto connection = QObject::connect(stage.window.get(), &QQuickWindow::frameSwapped, &stage.engine, [&] {
        if (time == 0 && stage.driver.find("picker"))
            time = double(timer.nsecsElapsed()) / 1e6;
    });
    timer.start();
    stage.driver.click("open");
    waitUntil([&] { return time > 0; });
    QObject::disconnect(connection);
    return time;
}

// The work of the program's thread for each frame, in ms.
std::vector<double> scroll(Stage &stage, const QString &category)
{
    stage.driver.click(category + "Emojis");
    QQuickItem &page = stage.driver.item(category + "Page");
    QTest::qWait(400);
    std::vector<double> frames;
    double last = double(measure::threadTime()) / 1e6;
    QEventLoop scrolling;
    const auto connection = QObject::connect(stage.window.get(), &QQuickWindow::afterAnimating, &scrolling, [&] {
        const double now = double(measure::threadTime()) / 1e6;
        frames.push_back(now - std::exchange(last, now));
        const qreal end = page.property("contentHeight").toReal() - page.height();
        const qreal place = page.property("contentY").toReal();
        if (place > end - 1)
            scrolling.quit();
        page.setProperty("contentY", std::min(end, place + pixelsPerFrame));
    });
    stage.window->update();
    scrolling.exec();
    QObject::disconnect(connection);
    return frames;
}

} // namespace

int main(int argc, char *argv[])
{
    const VirtualScreen screen;
    QApplication application(argc, argv);
    QLoggingCategory::setFilterRules(QStringLiteral("*.debug=false\n*.info=false"));
    QString all;
    for (const EmojiCategory &category : EmojiCatalog::instance().categories()) {
        for (const EmojiEntry &entry : category.emojis)
            all += entry.text;
    }
    EmojiHost emojis(all);
    Stage stage(scene, {600, 500}, [&](QQmlEngine &engine) { engine.addImageProvider("media", new MediaImageProvider(emojis.cache)); });

    const double first = open(stage);
    std::vector<double> again;
    for (int i = 0; i < 11; ++i) {
        stage.driver.click("close");
        again.push_back(open(stage));
    }
    std::sort(again.begin(), again.end());
    std::printf("from the click to the picker: %.0f ms the first time, then %.0f ms (100 at most)\n", first, again[again.size() / 2]);

    std::vector<double> frames;
    for (const char *category : {"animals", "foods", "travel", "objects", "symbols", "flags", "smileys"}) {
        const std::vector<double> more = scroll(stage, category);
        frames.insert(frames.end(), more.begin(), more.end());
    }
    std::sort(frames.begin(), frames.end());
    std::printf("scrolling through all emoji: %.1f ms of the program's thread a frame, %.1f ms for all but one in a hundred (8 at most)\n",
                frames[frames.size() / 2], frames[frames.size() * 99 / 100]);
}
