#include "measure.h"

#include "database/sql_query.h"
#include "kit/waiting.h"
#include "repositories/message_rows.h"
#include "services/sync/event_batch.h"
#include "utils/json.h"

#include <QCoreApplication>
#include <QTemporaryDir>

namespace {

constexpr int batchSize = 100;
constexpr int chats = 50;
constexpr int rounds = 40;

Message messageOf(qint64 id)
{
    Message message;
    message.id = id;
    message.chatId = 1 + id % chats;
    message.userId = 7;
    message.user = User();
    message.user->id = 7;
    message.user->name = "Анна Петрова";
    message.text = "Завтра пришлю остальные снимки";
    message.createdAt = QDateTime::fromSecsSinceEpoch(1'760'000'000 + id);
    return message;
}

// New messages for the most part, and what people do with earlier ones.
LoggedEvent eventOf(qint64 id)
{
    const qint64 earlier = id - batchSize;
    DbChatEvent row{.id = id, .chatId = 1 + id % chats, .seq = id, .type = "message_created", .actorUserId = 7, .clientOpId = {},
                    .payloadJson = {}, .createdAt = QDateTime::currentDateTime(), .appliedAt = {}};
    QJsonObject payload{{"message", messageOf(id).toJson()}};
    if (id % 10 == 1) {
        row.type = "message_edited";
        payload = {{"id", earlier + 1}, {"text", "Сегодня"}};
    } else if (id % 10 == 2) {
        row.type = "message_reacted";
        payload = {{"message_id", earlier + 2}, {"emoji", "👍"}, {"action", "add"}};
    } else if (id % 10 == 3) {
        row.type = "message_deleted";
        payload = {{"message_id", earlier + 2}};
    }
    row.payloadJson = json::compact(payload);
    return LoggedEvent::read(row);
}

// The best of many rounds, each with events of its own that were made before.
template<typename Make, typename Run>
double fastest(Make make, Run run)
{
    double best = std::numeric_limits<double>::max();
    for (int round = 0; round < rounds; ++round) {
        const auto given = make();
        QElapsedTimer timer;
        timer.start();
        run(given);
        best = std::min(best, double(timer.nsecsElapsed()));
    }
    return best;
}

} // namespace

int main(int argc, char **argv)
{
    QCoreApplication app(argc, argv);
    QTemporaryDir home;
    AccountDatabase database(home.filePath("bench.sqlite"));
    qint64 lastId = 0;
    const auto fill = [&](qint64 count) {
        resultOf(database.write([&](SQLite::Database &db) {
            while (lastId < count)
                message_rows::upsert(db, messageOf(++lastId));
        }), 600'000);
    };
    // In the log, as the applier finds them
    const auto nextEvents = [&] {
        QList<LoggedEvent> events;
        for (int i = 0; i < batchSize; ++i)
            events << eventOf(++lastId);
        resultOf(database.write([&](SQLite::Database &db) {
            for (const LoggedEvent &event : events) {
                SqlQuery(db, "INSERT INTO db_chat_events (id, chat_id, seq, type, payload_json, created_at) VALUES (?, ?, ?, ?, ?, ?)",
                         event.row.id, event.row.chatId, event.row.seq, event.row.type, event.row.payloadJson, event.row.createdAt).run();
            }
        }));
        return events;
    };
    const auto apply = [&](const QList<LoggedEvent> &events) {
        EventBatch::Known known;
        known.isStopped = std::make_shared<std::atomic<bool>>(false);
        resultOf(database.write([&](SQLite::Database &db) { return EventBatch(db, known).apply(events); }));
    };
    // What the batch comes down to: a row for each event, and the marks
    const auto writeBare = [&](const QList<LoggedEvent> &events) {
        resultOf(database.write([&](SQLite::Database &db) {
            for (const LoggedEvent &event : events) {
                SqlQuery(db, "INSERT INTO db_messages (id, chat_id, user_id, created_at, text, user_json) VALUES (?, ?, ?, ?, ?, ?)",
                         event.row.id, event.row.chatId, 7, event.row.createdAt, "Завтра пришлю остальные снимки",
                         R"({"id":7,"name":"Анна Петрова"})").run();
                SqlQuery(db, "UPDATE db_chat_events SET applied_at = ? WHERE id = ?", event.row.createdAt, event.row.id).run();
            }
        }));
    };

    for (const int count : {10'000, 200'000}) {
        fill(count);
        const double bare = fastest(nextEvents, writeBare);
        const QByteArray what = "apply 100 events beside " + QByteArray::number(count) + " messages";
        measure::print(what, fastest(nextEvents, apply), "the bare statements", bare);
    }
}
