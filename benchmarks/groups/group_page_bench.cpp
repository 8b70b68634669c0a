#include "../measure.h"
#include "../virtual_screen.h"

#include "screens/home/home_window.h"
#include "service/domains/files.h"
#include "service/samples/picture.h"

#include <QApplication>
#include <QLoggingCategory>

// The page of a group of 5,000 opens, and its members pass by as fast as a hurried hand scrolls, while their presence is
// asked for: what the program's thread does for that.

using namespace Qt::StringLiterals;

namespace {
constexpr int memberCount = 5000;
constexpr qreal pixelsPerFrame = 4000.0 / 60;
constexpr size_t frameCount = 1000;

// Starts at 1 because the user me is the remaining member: 4999 others and me make 5000. Those at
// even places, 2500 of them, get an avatar, all from the same image bytes.
standin::Id addGroup(standin::Service &service, standin::Id me)
{
    QList<standin::Id> others;
    for (int i = 1; i < memberCount; ++i)
        others << service.addUser(u"Участник с именем %1"_s.arg(i));
    service.with([&](standin::World &world) {
        const QByteArray face = standin::badge(1, 96);
        for (int i = 0; i < others.size(); i += 2)
            world.user(others[i]).avatar = world.files->add({u"avatar.png"_s, "image/png", face}, u"avatars"_s).path;
    });
    return service.group(u"Весь город"_s, me, others);
}

double threadMilliseconds()
{
    return double(measure::threadTime()) / 1e6;
}

void open(HomeWindow &home, const char *when)
{
    const QPointF title = home.driver().placeOf(u"chatTitleButton"_s);
    const double begin = threadMilliseconds();
    home.driver().clickAt(title);
    bool isDrawn = false;
    // The connection ends with this object, so no later frame can write to isDrawn after the
    // function has returned.
    QObject watcher;
    QObject::connect(home.stage.window.get(), &QQuickWindow::frameSwapped, &watcher, [&] { isDrawn = true; });
    waitUntil([&] { return isDrawn; });
    std::printf("opening a group of 5,000, %s: %.0f ms of the program's thread up to its first frame\n", when,
                threadMilliseconds() - begin);
    home.driver().placeOf(u"groupInfoScreen"_s);
}

// Drives itself: each frame moves the content by about 67 pixels and asks for the next frame, so
// 1000 frames cover some 67,000 pixels.
void scroll(HomeWindow &home)
{
    QQuickItem &view = home.driver().item(u"groupScroll"_s);
    std::vector<double> frames;
    double last = 0;
    QObject watcher;
    QObject::connect(home.stage.window.get(), &QQuickWindow::afterAnimating, &watcher, [&] {
        const double now = threadMilliseconds();
        if (last > 0)
            frames.push_back(now - last);
        last = now;
        view.setProperty("contentY", view.property("contentY").toDouble() + pixelsPerFrame);
        home.stage.window->update();
    });
    // Sets off the first frame; the handler asks for those that follow.
    home.stage.window->update();
    waitUntil([&] { return frames.size() >= frameCount; }, 240'000);
    std::sort(frames.begin(), frames.end());
    std::printf("scrolling through its members: %.1f ms of the program's thread a frame, %.1f ms for all but one in a hundred\n",
                frames[frames.size() / 2], frames[frames.size() * 99 / 100]);
}
}

int main(int argc, char *argv[])
{
    const VirtualScreen screen;
    QApplication application(argc, argv);
    QLoggingCategory::setFilterRules(u"*.debug=false\n*.info=false"_s);
    standin::Service service(standin::Service::OwnThread);
    service.start();
    const standin::Id me = service.addUser(u"Анна"_s);
    const standin::Id group = addGroup(service, me);
    service.on("GET", "/users/*/status").delay(30);         // as far away as a real service
    HomeWindow home(service, me, {1100, 720});
    home.openChat(group);

    open(home, "the first time");
    home.stage.look.navigator.pop();
    // Without this wait the second opening could find the first page still there.
    waitUntil([&] { return !home.driver().find(u"groupInfoScreen"_s); });
    open(home, "again");
    scroll(home);
}
