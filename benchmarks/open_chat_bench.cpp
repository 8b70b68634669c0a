/*
 * Fills a database with two chats of 100,000 messages, then opens the first one again and again
 * beside a plain read of its newest 50 rows. Opening means that the loader starts and a list model
 * is built, and it ends when the model has 50 rows. The best of 200 rounds counts, both for the
 * whole time and for the program's thread alone.
 */
#include "database/database_service.h"
#include "measure.h"

#include "database/sql_query.h"
#include "kit/test_account.h"
#include "providers/chat/messages/message_list_model.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/message_store.h"
#include "repositories/message_rows.h"

#include <QCoreApplication>

// Opening a chat: from the click to the first messages in its list, beside the statement that reads their rows.

namespace {

constexpr int stored = 100'000;
constexpr int shown = 50;
constexpr int rounds = 200;

void fill(SQLite::Database &db, qint64 chat)
{
    Message message;
    message.chatId = chat;
    message.userId = 7;
    message.user = User();
    message.user->id = 7;
    message.user->name = "Анна Петрова";
    message.text = "Завтра пришлю остальные снимки";
    message.reactions.append({.emoji = "👍", .userId = 8});
    for (int i = 1; i <= stored; ++i) {
        // Gives each chat its own range of ids: chat 1 has 100,001 to 200,000 and chat 2 has
        // 200,001 to 300,000.
        message.id = chat * stored + i;
        message.createdAt = QDateTime::fromSecsSinceEpoch(1'760'000'000 + i);
        message_rows::upsert(db, message);
    }
}

void readRows(SQLite::Database &db, qint64 chat)
{
    SqlQuery query(db, "SELECT * FROM db_messages WHERE chat_id = ? ORDER BY created_at DESC, id DESC LIMIT ?", chat, shown);
    // Reads a column of each row and keeps it, so that the compiler can't drop the reading.
    while (query.next())
        measure::keep(query.text(1));
}

} // namespace

int main(int argc, char **argv)
{
    QCoreApplication app(argc, argv);
    qInstallMessageHandler([](QtMsgType, const QMessageLogContext &, const QString &) {});
    standin::Service service(standin::Service::OwnThread);
    service.start();
    const standin::Id anna = service.addUser("Анна");
    TestAccount client(service, anna);
    service.on("*", "**").hold();
    resultOf(client.engine->start());
    client.chats().setCurrentUser(anna);
    AccountDatabase &database = client.engine->database.database();
    for (const qint64 chat : {1, 2})                // the second one shows that other chats don't matter
        resultOf(database.write([chat](SQLite::Database &db) { fill(db, chat); }), 600'000);

    double bare = std::numeric_limits<double>::max(), open = bare, onProgramThread = bare;
    for (int round = 0; round < rounds; ++round) {
        QElapsedTimer timer;
        timer.start();
        resultOf(database.read([](SQLite::Database &db) { readRows(db, 1); }));
        bare = std::min(bare, double(timer.nsecsElapsed()));

        timer.start();
        const double before = measure::threadTime();
        // The result is not waited for here: the model is made while the load is under way, and
        // the wait below covers both.
        client.chats().loader().loadMessages(1);
        const MessageListModel list(client.chats(), 1);
        waitUntil([&] { return list.rowCount() == shown; });
        open = std::min(open, double(timer.nsecsElapsed()));
        onProgramThread = std::min(onProgramThread, measure::threadTime() - before);
        // Drops the loaded messages, so that the next round has to load them again.
        client.chats().messages().dropChat(1);
    }
    measure::print("open a chat of 100000 messages", open, "the bare statement", bare);
    // This ratio can be below 1, since the statement is measured in real time, with the trip to
    // the database and back.
    measure::print("of it on the program's thread", onProgramThread, "the bare statement", bare);
}
