#include "../measure.h"
#include "../virtual_screen.h"

#include "providers/chat/messages/message_store.h"
#include "repositories/message_rows.h"
#include "repositories/messages_repository.h"
#include "screens/home/home_window.h"
#include "widgets/list/endless_list.h"

#include <QApplication>
#include <QLoggingCategory>

// An open chat in the program's window: from the click on it to the frame that shows its newest messages, whatever it
// holds, and what the program's thread does for a frame while thousands of mixed messages pass by.

namespace {

constexpr int few = 100, many = 100'000;
constexpr int rounds = 21;
constexpr int passed = 2000;
constexpr qreal pixelsPerFrame = 4000.0 / 60;

struct Stored
{
    standin::Id me;
    standin::Id other;
    standin::Id chat;
    standin::Id newest;                                     // message
    int count;                                              // of those before it

    qint64 idOf(int i) const { return chat * 1'000'000 + i; }
};

QString textOf(int i)
{
    static const QStringList words = QStringLiteral("so we meet at the station and then вечером пойдём куда-нибудь поужинать вместе 🍝 "
                                                    "**до завтра** https://example.com/page ||surprise|| `code`").split(u' ');
    QStringList text;
    for (int word = 0; word < 1 + i * 13 % 40; ++word)
        text.append(words[(i + word) % words.size()]);
    return i % 31 ? text.join(u' ') : QStringLiteral("👍🏽");
}

Message messageOf(const Stored &stored, int i)
{
    Message message;
    message.id = stored.idOf(i);
    message.chatId = stored.chat;
    message.userId = i % 3 ? stored.other : stored.me;
    message.user = User();
    message.user->id = message.userId;
    message.user->name = QStringLiteral("Борис");
    message.text = textOf(i);
    message.status = MessageStatus::read;
    message.createdAt = QDateTime::currentDateTime().addSecs((i - stored.count - 1) * 600);
    if (i % 7 == 0) {
        message.replyToId = stored.idOf(i - 3);
        message.replyTo = std::make_shared<const Message>(messageOf(stored, i - 3));
    }
    if (i % 11 == 0)
        message.editedAt = message.createdAt.addSecs(60);
    return message;
}

void store(HomeWindow &home, const Stored &stored)
{
    resultOf(home.account.engine->database.database().write([&stored](SQLite::Database &db) {
        for (int i = 1; i <= stored.count; ++i)
            message_rows::upsert(db, messageOf(stored, i));
    }), 600'000);
}

EndlessList *messagesIn(HomeWindow &home)
{
    return qobject_cast<EndlessList *>(home.driver().find(QStringLiteral("messages")));
}

bool shows(HomeWindow &home, qint64 message)
{
    const EndlessList *list = messagesIn(home);
    return list && list->opacity() > 0 && list->isBuilt(message) && list->rowRect(message).top() < list->height();
}

// Milliseconds from the click to the frame.
double open(HomeWindow &home, const Stored &stored)
{
    home.account.chats().messages().dropChat(stored.chat);
    QEventLoop waiting;
    const auto connection = QObject::connect(home.stage.window.get(), &QQuickWindow::frameSwapped, &waiting, [&] {
        if (shows(home, stored.newest))
            waiting.quit();
    });
    QElapsedTimer timer;
    timer.start();
    home.driver().click(QStringLiteral("chat%1").arg(stored.chat));
    waiting.exec();
    QObject::disconnect(connection);
    return double(timer.nsecsElapsed()) / 1e6;
}

double middle(std::vector<double> times)
{
    std::sort(times.begin(), times.end());
    return times[times.size() / 2];
}

double megabytes()
{
    QFile file(QStringLiteral("/proc/self/statm"));
    return file.open(QIODevice::ReadOnly) ? file.readAll().split(' ')[1].toDouble() * 4096 / 1048576 : 0;
}

void scroll(HomeWindow &home, const Stored &stored)
{
    EndlessList &list = *messagesIn(home);
    for (int rows = 0; rows < 2 * passed; rows += 500)      // as if they had been read before
        home.account.engine->sync.stack.messages().expandWindow(stored.chat);
    waitUntil([&] { return list.model()->rowCount() > 2 * passed; });
    std::vector<double> frames;
    double last = 0, memory = 0;
    QEventLoop scrolling;
    const auto connection = QObject::connect(home.stage.window.get(), &QQuickWindow::afterAnimating, &scrolling, [&] {
        const double now = double(measure::threadTime()) / 1e6;
        if (last > 0 && memory == 0)
            frames.push_back(now - last);
        last = now;
        const auto built = list.builtRows();
        const qint64 newest = built.isEmpty() ? stored.newest : built.constLast().id;
        const qint64 shown = newest == stored.newest ? 0 : stored.idOf(stored.count) - newest;
        if (memory == 0 && shown > passed)
            memory = megabytes();
        if (shown > 2 * passed)
            scrolling.quit();
    });
    ListMotion motion;
    motion.remaining = [&memory, place = 0.0](qreal) mutable { return place += memory == 0 ? pixelsPerFrame : 3 * pixelsPerFrame; };
    motion.isOver = [](qreal) { return false; };
    list.run(motion);
    scrolling.exec();
    QObject::disconnect(connection);
    std::sort(frames.begin(), frames.end());
    std::printf("scrolling through %d messages: %.1f ms of the program's thread a frame, %.1f ms for all but one in a hundred\n",
                passed, frames[frames.size() / 2], frames[frames.size() * 99 / 100]);
    std::printf("memory: %.0f MB after the first %d, %+.1f MB after as many more\n", memory, passed, megabytes() - memory);
}

} // namespace

int main(int argc, char *argv[])
{
    const VirtualScreen screen;
    QApplication application(argc, argv);
    QLoggingCategory::setFilterRules(QStringLiteral("*.debug=false\n*.info=false"));
    standin::Service service(standin::Service::OwnThread);
    service.start();
    const standin::Id anna = service.addUser(QStringLiteral("Анна"));
    const auto chatWith = [&](const QString &name, int count) {
        const standin::Id other = service.addUser(name);
        const standin::Id chat = service.personalChat(anna, other);
        return Stored{anna, other, chat, service.write(other, chat, QStringLiteral("Привет")), count};
    };
    const Stored small = chatWith(QStringLiteral("Борис"), few), large = chatWith(QStringLiteral("Вера"), many);
    service.on("GET", "/chats/*/messages").answer(503);     // what is stored must do
    HomeWindow home(service, anna, {1100, 720});
    home.openAndLoad();
    store(home, small);
    store(home, large);

    std::vector<double> smallTimes, largeTimes;
    for (int i = 0; i < rounds; ++i) {
        smallTimes.push_back(open(home, small));
        largeTimes.push_back(open(home, large));
    }
    std::printf("open a chat of %d messages: %.0f ms, %.2f times one of %d (%.0f ms)\n", many, middle(largeTimes),
                middle(largeTimes) / middle(smallTimes), few, middle(smallTimes));
    std::fflush(stdout);
    scroll(home, large);
}
