#include "../virtual_screen.h"
#include "stored_chat.h"

#include "providers/chat/messages/message_store.h"

#include <QApplication>
#include <QLoggingCategory>

// An open chat in the program's window: from the click on it to the frame that shows its newest messages, whatever it
// holds, and what the program's thread does for a frame while thousands of mixed messages pass by.

namespace {

constexpr int few = 100, many = 100'000;
constexpr int rounds = 21;
constexpr int passed = 2000;
constexpr qreal pixelsPerFrame = 4000.0 / 60;

QString textOf(int i)
{
    static const QStringList words = QStringLiteral("so we meet at the station and then вечером пойдём куда-нибудь поужинать вместе 🍝 "
                                                    "**до завтра** https://example.com/page ||surprise|| `code`").split(u' ');
    QStringList text;
    for (int word = 0; word < 1 + i * 13 % 40; ++word)
        text.append(words[(i + word) % words.size()]);
    return i % 31 ? text.join(u' ') : QStringLiteral("👍🏽");
}

Message messageOf(const StoredChat &stored, int i)
{
    Message message = stored.message(i);
    message.text = textOf(i);
    if (i % 7 == 0) {
        message.replyToId = stored.idOf(i - 3);
        message.replyTo = std::make_shared<const Message>(messageOf(stored, i - 3));
    }
    if (i % 11 == 0)
        message.editedAt = message.createdAt.addSecs(60);
    return message;
}

bool shows(HomeWindow &home, qint64 message)
{
    const EndlessList *list = messagesIn(home);
    return list && list->opacity() > 0 && list->isBuilt(message) && list->rowRect(message).top() < list->height();
}

// Milliseconds from the click to the frame.
double open(HomeWindow &home, const StoredChat &stored)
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
        return StoredChat{anna, other, chat, service.write(other, chat, QStringLiteral("Привет")), count};
    };
    const StoredChat small = chatWith(QStringLiteral("Борис"), few), large = chatWith(QStringLiteral("Вера"), many);
    service.on("GET", "/chats/*/messages").answer(503);     // what is stored must do
    HomeWindow home(service, anna, {1100, 720});
    home.openAndLoad();
    store(home, small, messageOf);
    store(home, large, messageOf);

    std::vector<double> smallTimes, largeTimes;
    for (int i = 0; i < rounds; ++i) {
        smallTimes.push_back(open(home, small));
        largeTimes.push_back(open(home, large));
    }
    std::printf("open a chat of %d messages: %.0f ms, %.2f times one of %d (%.0f ms)\n", many, middle(largeTimes),
                middle(largeTimes) / middle(smallTimes), few, middle(smallTimes));
    std::fflush(stdout);
    scroll(home, large, {passed, passed, 2 * passed}, pixelsPerFrame);
}
