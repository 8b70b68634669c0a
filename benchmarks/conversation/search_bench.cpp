#include "../measure.h"
#include "../stall_probe.h"
#include "../virtual_screen.h"
#include "database/database_service.h"

#include "repositories/message_rows.h"
#include "screens/chat/conversation/chat_screen_item.h"
#include "screens/home/home_window.h"

#include <QApplication>
#include <QLoggingCategory>

// Looking for a word in a long chat: how soon it is there, and how long the window stands still at most meanwhile.

namespace {

constexpr int stored = 100'000;
constexpr int every = 400;                                  // message holds the word
constexpr int steps = 60;
constexpr int unread = 6000;                                // messages that only the service has

void store(HomeWindow &home, standin::Id chat, standin::Id author)
{
    const QDateTime now = QDateTime::currentDateTime();
    QCoro::Task<> writing = home.account.engine->database.database().write([=](SQLite::Database &db) {
        Message message;
        message.chatId = chat;
        message.userId = author;
        for (int i = 1; i <= stored; ++i) {
            message.id = chat * 1'000'000 + i;
            message.createdAt = now.addSecs((i - stored - 1) * 600);
            message.text = QStringLiteral("Сегодня вечером пойдём куда-нибудь поужинать вместе, а завтра на станцию, %1").arg(i);
            if (i % every == 0)
                message.text += QStringLiteral(" за Иголкой");
            message_rows::upsert(db, message);
        }
    });
    resultOf(std::move(writing), 600'000);
}

struct Course
{
    double longestMs = 0;                                   // that the program's thread kept a frame waiting
    double latestMs = 0;                                    // until the message could be seen
};

template<typename Action>
void watch(Course &course, ChatScreenItem &screen, Action action)
{
    const StallProbe probe;
    QElapsedTimer timer;
    timer.start();
    action();
    const auto isThere = [&screen] {
        const ChatSearch &search = *screen.search();
        const EndlessList &view = *screen.list()->view();
        const QRectF row = view.rowRect(search.currentHit());
        return row.isValid() && row.top() > 0 && row.bottom() < view.bottomLine();
    };
    if (!waitUntil(isThere, 60'000))
        qFatal("the message doesn't come");
    course.latestMs = std::max(course.latestMs, double(timer.nsecsElapsed()) / 1e6);
    QTest::qWait(400);                                      // it moves to its place
    course.longestMs = std::max(course.longestMs, probe.longestMs());
}

void print(const char *what, const Course &course)
{
    std::printf("%s: %.0f ms until it can be seen, the window stands still for %.1f ms at most\n", what, course.latestMs, course.longestMs);
    std::fflush(stdout);
}

} // namespace

int main(int argc, char *argv[])
{
    const VirtualScreen virtualScreen;
    QApplication application(argc, argv);
    QLoggingCategory::setFilterRules(QStringLiteral("*.debug=false\n*.info=false"));
    standin::Service service(standin::Service::OwnThread);
    service.start();
    const standin::Id anna = service.addUser(QStringLiteral("Анна")), boris = service.addUser(QStringLiteral("Борис"));
    const standin::Id chat = service.personalChat(anna, boris);
    service.write(boris, chat, QStringLiteral("Привет"));
    service.on("GET", QStringLiteral("/chats/%1/messages").arg(chat)).answer(503);      // what is stored must do
    const standin::Id other = service.personalChat(anna, service.addUser(QStringLiteral("Вера")));
    for (int i = 0; i < unread; ++i)
        service.write(anna, other, i == 0 ? QStringLiteral("иголка") : QStringLiteral("Сегодня вечером пойдём ужинать, %1").arg(i));
    HomeWindow home(service, anna, {1100, 720});
    home.openAndLoad();
    store(home, chat, boris);
    const auto open = [&home](standin::Id chat) -> ChatScreenItem & {
        home.driver().click(QStringLiteral("chat%1").arg(chat));
        auto &screen = static_cast<ChatScreenItem &>(home.driver().item(QStringLiteral("chatScreen")));
        waitUntil([&] { return screen.list()->isRevealed(); });
        QTest::qWait(1000);
        return screen;
    };
    const auto find = [&home](ChatScreenItem &screen, int count) {
        home.driver().press(Qt::Key_F, Qt::ControlModifier);
        home.driver().item(QStringLiteral("chatSearchField"));
        home.driver().type(QStringLiteral("иголк"));
        waitUntil([&] { return screen.search()->count() == count; }, 60'000);
    };

    Course far, word, step;
    ChatScreenItem &unreadScreen = open(other);
    watch(far, unreadScreen, [&] { find(unreadScreen, 1); });
    print("a word behind 6000 messages that only the service has", far);
    ChatScreenItem &screen = open(chat);
    watch(word, screen, [&] { find(screen, stored / every); });
    print("a word among 100000 messages", word);
    for (int i = 0; i < steps; ++i)
        watch(step, screen, [&] { home.driver().press(Qt::Key_Down); });
    print("the next message with it", step);
}
