/*
 * Fills a service with personal chats and groups, opens the home window and scrolls its chat list
 * up and down by a fixed step a frame. The same measurement runs twice, first undisturbed and then
 * with a timer that has the service write messages. The quiet run must come first, since the timer
 * goes on once started. The numbers are processor time of the program's thread between two frames.
 */
#include "../virtual_screen.h"

#include "providers/chat/list/chat_list.h"
#include "screens/home/home_window.h"

#include <QApplication>
#include <QLoggingCategory>

#include <ctime>

// Three hundred chats pass by as fast as a hurried hand scrolls, first alone, then while messages keep coming and change
// their order: what the program's thread does for a frame.

namespace {
constexpr int chatCount = 300;
constexpr qreal pixelsPerFrame = 4000.0 / 60;
constexpr int frameCount = 1500;

// Every fourth chat is a group, 75 of the 300, and every third first message is from me, so that
// the rows differ.
standin::Id addChats(standin::Service &service)
{
    const standin::Id me = service.addUser("Анна");
    for (int i = 0; i < chatCount; ++i) {
        const standin::Id other = service.addUser(QStringLiteral("Somebody with a name %1").arg(i));
        const standin::Id chat = i % 4 ? service.personalChat(me, other) : service.group(QStringLiteral("Группа %1 🎉").arg(i), other, {me});
        service.write(i % 3 ? other : me, chat, QStringLiteral("Встретимся на вокзале в %1, а потом пойдём ужинать 🍝 all together").arg(i));
    }
    return me;
}

double threadMilliseconds()
{
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1000 + double(time.tv_nsec) / 1e6;
}

void measure(HomeWindow &home, const char *what)
{
    QQuickItem &list = home.driver().item("chatList");
    std::vector<double> frames;
    double last = 0, step = pixelsPerFrame;
    const auto connection = QObject::connect(home.stage.window.get(), &QQuickWindow::afterAnimating, [&] {
        const double now = threadMilliseconds();
        if (last > 0)
            frames.push_back(now - last);
        last = now;
        const double y = list.property("contentY").toDouble() + step;
        const double end = list.property("contentHeight").toDouble() - list.height();
        // Turns round at either end, and the clamp below keeps the list from going past it. With a
        // content of 21,000 and a list of 700 pixels, the end is at 20,300.
        if (y <= 0 || y >= end)
            step = -step;
        list.setProperty("contentY", std::clamp(y, 0.0, end));
    });
    waitUntil([&] { return frames.size() >= frameCount; }, 120000);
    // The handler refers to variables of this call, and the window lives on into the next one.
    QObject::disconnect(connection);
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
    const standin::Id me = addChats(service);
    HomeWindow home(service, me, {1100, 720});
    home.openAndLoad();
    measure(home, "scrolling through 300 chats");

    const QList<ChatPtr> chats = home.list().chats();
    int written = 0;
    Timer stream;
    stream.startRepeating(milliseconds(50), [&] {
        // As 37 and 300 have no common divisor, all 300 chats get their turn before one comes
        // again: 37, 74, and at the ninth message 33.
        const Chat &chat = *chats[++written * 37 % chats.size()];
        if (const User *other = chat.otherMember(me))
            service.write(other->id, chat.id, QStringLiteral("сообщение %1").arg(written));
    });
    measure(home, "the same with 20 new messages a second");
}
