/*
 * Builds a home window for one user with fifty contacts, each with a chat and one to six stories,
 * and times two movements of the strip. Both go through measure, which runs a given step once a
 * frame, collects at least 600 frame times and prints the middle one and the slow end. The steps
 * only read and set properties of the strip, so the window's own frames drive everything.
 */
#include "../virtual_screen.h"

#include "screens/home/home_window.h"
#include "screens/stories/strip/home_stories.h"
#include "service/domains/files.h"
#include "service/domains/stories.h"
#include "service/samples/picture.h"

#include <QApplication>
#include <QLoggingCategory>

#include <ctime>

// Fifty people have stories, above a list of their chats. The strip opens and closes, and is scrolled by a hurried hand:
// what the program's thread does for a frame. It has 8 ms.

namespace {
constexpr int peopleCount = 50;
// 2000 pixels a second, about 33 for each frame.
constexpr qreal pixelsPerFrame = 2000.0 / 60;
constexpr size_t frameCount = 600;

standin::Id addPeople(standin::Service &service)
{
    const standin::Id me = service.addUser("Анна");
    for (int i = 0; i < peopleCount; ++i) {
        const standin::Id other = service.addUser(QStringLiteral("Somebody with a name %1").arg(i));
        service.makeContacts(me, other);
        service.write(other, service.personalChat(me, other), QStringLiteral("Посмотри, где я сегодня был"));
        service.with([=](standin::World &world) {
            world.user(other).avatar = world.files->add({"avatar.png", "image/png", standin::badge(i, 160)}, "avatars").path;
            // The number of stories goes round from one to six: person 0 has one, person 5 six and
            // person 6 one again, 171 in all.
            for (int story = 0; story <= i % 6; ++story)
                world.stories->publish({.author = other, .type = "image"}, {"story.png", "image/png", "picture"});
        });
    }
    return me;
}

void measure(HomeWindow &home, const char *what, const std::function<void()> &step)
{
    std::vector<double> frames;
    double last = 0;
    // The handler holds references to this function's locals, so it has to be disconnected before
    // the function returns.
    const auto connection = QObject::connect(home.stage.window.get(), &QQuickWindow::afterAnimating, [&] {
        timespec time;
        // The thread's own processor time, in which waiting for the next frame does not count.
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        const double now = double(time.tv_sec) * 1000 + double(time.tv_nsec) / 1e6;
        if (last > 0)
            frames.push_back(now - last);
        last = now;
        // Runs after the clock is read, so what a step sets off is counted in the following frame.
        step();
        home.stage.window->update();
    });
    home.stage.window->update();
    waitUntil([&] { return frames.size() >= frameCount; }, 120000);
    QObject::disconnect(connection);
    // Of 600 sorted frames, number 300 is the middle and number 594 stands for all but one in a
    // hundred.
    std::sort(frames.begin(), frames.end());
    std::printf("%s: %.1f ms of the program's thread a frame, %.1f ms for all but one in a hundred\n", what,
                frames[frames.size() / 2], frames[frames.size() * 99 / 100]);
}
}

int main(int argc, char *argv[])
{
    const VirtualScreen screen;
    QApplication application(argc, argv);
    QLoggingCategory::setFilterRules(QStringLiteral("*.debug=false\n*.info=false"));
    standin::Service service(standin::Service::OwnThread);
    service.start();
    HomeWindow home(service, addPeople(service), {1100, 720});
    home.openAndLoad();
    HomeStories &stories = *home.screen().findChild<HomeStories *>();
    // Waits for more rows than there are people with stories, so that the strip is full before it
    // is timed.
    waitUntil([&] { return stories.entries()->rowCount() > peopleCount; });
    stories.setProperty("isOpen", true);
    const QQuickItem &strip = home.driver().item("storyStrip");
    measure(home, "opening and closing the stories of 50 people", [&] {
        const qreal shown = strip.property("shown").toReal();
        // Only at rest, fully closed or fully open, is the direction turned; in between the
        // movement runs its course.
        if (shown == 0 || shown == 1)
            stories.setProperty("isOpen", shown == 0);
    });

    // The first measurement may stop with the strip closed or halfway.
    stories.setProperty("isOpen", true);
    QQuickItem &rings = home.driver().item("storyRings");
    qreal step = pixelsPerFrame;
    measure(home, "scrolling through them", [&] {
        const qreal x = rings.property("contentX").toReal() + step, end = rings.property("contentWidth").toReal() - rings.width();
        // Turns round at either end. With an end of 1000, an x of 1010 is held at 1000 and the
        // next frame goes back to about 967.
        if (x <= 0 || x >= end)
            step = x <= 0 ? pixelsPerFrame : -pixelsPerFrame;
        rings.setProperty("contentX", std::clamp(x, 0.0, end));
    });
}
