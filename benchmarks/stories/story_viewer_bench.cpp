/*
 * Publishes thirty stories, fetches their pictures ahead of time, then opens the viewer and steps
 * through them with the right key. Each opening or step is timed by millisecondsUntilShown in wall
 * time, from the deed to a frame on the screen. A second handler meanwhile collects thread time
 * per frame, through the steps as well as the pauses between them.
 */
#include "../measure.h"
#include "../virtual_screen.h"

#include "screens/home/home_window.h"
#include "screens/stories/viewer/published_stories.h"
#include "screens/stories/viewer/story_viewer.h"
#include "screens/stories/viewer/story_viewing.h"
#include "service/samples/picture.h"
#include "utils/media_key.h"

#include <QApplication>
#include <QLoggingCategory>
#include <QSignalSpy>

// The viewer of stories with thirty pictures in the cache: how soon it opens, how soon the next one stands, and what the
// program's thread does for a frame while they play.

namespace {

constexpr int count = 30;

template<typename Deed>
double millisecondsUntilShown(HomeWindow &home, Deed deed)
{
    QElapsedTimer timer;
    timer.start();
    deed();
    // Looked up after the deed, which for the first story is what opens the viewer.
    StoryPlayback &playback = *home.stage.window->findChild<StoryViewing *>()->playback();
    waitUntil([&] { return playback.media()->isReady(); });
    // A picture that is ready is not yet seen, so the time runs on to the next swapped frame.
    QSignalSpy(home.stage.window.get(), &QQuickWindow::frameSwapped).wait();
    return double(timer.nsecsElapsed()) / 1e6;
}

} // namespace

int main(int argc, char *argv[])
{
    const VirtualScreen screen;
    QApplication application(argc, argv);
    QLoggingCategory::setFilterRules(QStringLiteral("*.debug=false\n*.info=false"));
    PublishedStories published(standin::Service::OwnThread);
    const QByteArray picture = standin::picture(1, 1080, 1920);
    for (int i = 0; i < count; ++i)
        published.publish(published.boris, picture, QStringLiteral("image"), QStringLiteral("День %1 🏔 example.org/trip").arg(i));
    HomeWindow home(published.service, published.anna, {1100, 720});
    home.openAndLoad();
    SessionProviders &all = home.providers.all;
    resultOf(all.stories.feed.refresh());
    const QList<Story> stories = all.stories.feed.groupForUser(published.boris)->stories;
    // Fetched before any timing, so that the times do not include the first download.
    for (const Story &story : stories)
        resultOf(all.media.getFile({story.fullMediaUrl(), mediaKeyOf(story.fullMediaUrl())}));

    const double opening = millisecondsUntilShown(home, [&] { engineObject<StoryViewer>(&home.stage.engine)->openStoriesFor(published.boris); });

    std::vector<double> steps, frames;
    // Set after the opening, whose work therefore stays out of the frame times.
    qint64 last = measure::threadTime();
    QObject::connect(home.stage.window.get(), &QQuickWindow::afterAnimating, &home.stage.engine, [&] {
        const qint64 now = measure::threadTime();
        frames.push_back(double(now - std::exchange(last, now)) / 1e6);
    });
    // The first story is already open, so thirty stories give 29 steps.
    for (int i = 1; i < count; ++i) {
        // Lets the story play for a while, which adds frames but not time to the step, whose timer
        // starts later.
        QTest::qWait(400);
        steps.push_back(millisecondsUntilShown(home, [&] { home.driver().press(Qt::Key_Right); }));
    }
    std::ranges::sort(steps);
    std::ranges::sort(frames);
    std::printf("from the click to the first story: %.0f ms; to the next one: %.0f ms, %.0f ms at worst\n", opening, steps[steps.size() / 2],
                steps.back());
    std::printf("stories playing: %.1f ms of the program's thread a frame, %.1f ms for all but one in a hundred (8 at most)\n",
                frames[frames.size() / 2], frames[frames.size() * 99 / 100]);
}
