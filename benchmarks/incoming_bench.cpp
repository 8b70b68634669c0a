/*
 * Runs the same stream of messages against an account with 300 chats and one with 3000, and prints
 * how the cost of a message changes between them. The service writes from its own thread, while
 * StallProbe watches the program's thread and the client takes the messages in. A run ends when
 * the unread counts show that the messages have arrived, or at a time limit. Its cost per message
 * is also set against a bare insertion into the same database.
 */
#include "database/database_service.h"
#include "stall_probe.h"

#include "database/sql_query.h"
#include "kit/test_account.h"
#include "platform/time_zone.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/list/chat_list_model.h"
#include "providers/chat/messages/message_list_model.h"
#include "providers/chat/messages/message_loader.h"
#include "service/world/world.h"

#include <QRandomGenerator>

#include <cstdio>

// A thousand messages a second for ten seconds, over a few hundred chats and over a few thousand: how long the window
// has to wait for the program's thread, and what one message costs it.

namespace {

constexpr int perSecond = 1000;

struct Talk
{
    standin::Id chat;
    standin::Id other;
};

// Microseconds for the least that a message can come down to: a row of its own.
double bareInsertion(AccountDatabase &database)
{
    // The id lives outside the timed work, so it goes on growing through all the calls and rounds
    // and no two rows share one.
    qint64 id = 1'000'000'000;
    return measure::nanoseconds([&] {
        resultOf(database.write([&](SQLite::Database &db) {
            SqlQuery(db, "INSERT INTO db_messages (id, chat_id, user_id, created_at, text, user_json) VALUES (?, 0, 7, ?, ?, ?)",
                     ++id, id, "Завтра пришлю остальные снимки", R"({"id":7,"name":"Анна Петрова"})").run();
        }));
    }) / 1000;
}

// Returns the microseconds of the program's thread for one message. One chat is open and active
// during the run, with its own message list, so that the work for a visible chat is part of the
// cost.
double run(int chatCount, int seconds)
{
    standin::Service service(standin::Service::OwnThread);
    service.start();
    const auto me = service.addUser("Anna");
    QList<Talk> talks;
    for (int i = 0; i < chatCount; ++i) {
        const auto other = service.addUser("User " + QString::number(i));
        talks.append({service.personalChat(me, other), other});
        service.write(other, talks.last().chat, "hello");
    }
    TestAccount client(service, me);
    client.open();
    waitUntil([&] { return client.isOnline(); }, 120'000);
    ChatListModel list(client.chats());
    const Talk open = talks.first();
    client.chats().setActiveChat(open.chat);
    resultOf(client.chats().loader().loadMessages(open.chat));
    MessageListModel messages(client.chats(), open.chat);

    ChatList &chats = client.chats().list();
    // Leaves out the open chat, whose messages are not expected to add to the unread count.
    const auto unread = [&] { return chats.totalUnreadCount() - chats.getChat(open.chat)->unreadCount; };
    const int unreadBefore = unread();
    int sent = 0, sentToOpen = 0;
    StallProbe probe;
    service.with([&](standin::World &) {
        auto *pace = new QTimer;                            // lives where the service runs
        auto *clock = new QElapsedTimer;
        clock->start();
        QObject::connect(pace, &QTimer::timeout, pace, [&, pace, clock, random = QRandomGenerator(3)]() mutable {
            // Counts by the clock, not by ticks: if 20 are sent and the timer fires at 37 ms, 17
            // more follow at once. The cap ends the stream at exactly 10,000 for ten seconds.
            const int due = int(std::min<qint64>(clock->elapsed() * perSecond / 1000, perSecond * seconds));
            for (; sent < due; ++sent) {
                const Talk talk = talks.at(random.bounded(talks.size()));
                sentToOpen += talk.chat == open.chat;
                service.write(talk.other, talk.chat, "Завтра пришлю остальные снимки");
            }
            if (sent == perSecond * seconds) {
                delete clock;
                pace->deleteLater();
            }
        });
        pace->start(1);
    });
    // Of 10,000 messages with 30 to the open chat, 9970 must show up as unread. The limit leaves a
    // minute beyond the sending time, and when it passes the result is still printed, but marked.
    const bool isDone = waitUntil([&] { return unread() - unreadBefore >= perSecond * seconds - sentToOpen; }, 1000 * (seconds + 60));
    // Milliseconds to microseconds for each message: 2500 ms over 10,000 messages are 250 µs.
    const double perMessage = 1000 * probe.usedMs() / (perSecond * seconds);
    std::printf("%d messages a second over %d chats%s: the longest stall %.1f ms (%.1f ms with other programs' time); "
                "a message %.1f x a bare insertion (%.0f µs)\n",
                perSecond, chatCount, isDone ? "" : ", NOT ALL CAME", probe.longestMs(), probe.longestWallMs(),
                perMessage / bareInsertion(client.engine->database.database()), perMessage);
    std::fflush(stdout);
    return perMessage;
}

} // namespace

int main(int argc, char **argv)
{
    qputenv("QT_LOGGING_RULES", "*.info=false;*.debug=false");
    QCoreApplication app(argc, argv);
    const TimeZone timeZone;
    const int seconds = argc > 1 ? std::atoi(argv[1]) : 10;
    const double few = run(300, seconds);
    const double many = run(3000, seconds);
    // Near 1 means that the cost does not grow with the number of chats.
    std::printf("a message with 3000 chats costs %.2f x one with 300\n", many / few);
}
