#include "measure.h"

#include "database/database_service.h"
#include "repositories/message_rows.h"
#include "repositories/messages_repository.h"

#include <QCoreApplication>
#include <QTemporaryDir>

static Message sample(qint64 id, qint64 chatId)
{
    Message message;
    message.id = id;
    message.chatId = chatId;
    message.userId = id % 5 + 1;
    message.user = User{.id = message.userId, .name = "Анна Петрова", .zid = "100200300", .avatar = "avatars/1.jpg"};
    message.createdAt = QDateTime::fromSecsSinceEpoch(1'700'000'000 + id * 10);
    message.text = "Увидимся у входа в семь, я возьму билеты " + QString::number(id);
    message.status = MessageStatus::read;
    if (id % 10 == 0)
        message.attachments = {Attachment{.id = id, .type = "image", .path = "files/1.jpg", .width = 800, .height = 600}};
    if (id % 7 == 0)
        message.reactions = {Reaction{.emoji = "👍", .userId = 2, .userName = "Олег"}};
    return message;
}

static QList<Message> samples(qint64 firstId, int count, qint64 chatId)
{
    QList<Message> messages;
    for (int i = 0; i < count; ++i)
        messages.append(sample(firstId + i, chatId));
    return messages;
}

// The same rows as texts, for the bare statement.
static std::vector<std::vector<std::string>> rowsOf(SQLite::Database &db, const char *condition)
{
    std::vector<std::vector<std::string>> rows;
    SQLite::Statement row(db, std::string("SELECT * FROM db_messages WHERE ") + condition);
    while (row.executeStep()) {
        rows.emplace_back();
        for (int column = 0; column < row.getColumnCount(); ++column)
            rows.back().push_back(row.getColumn(column).getString());
    }
    return rows;
}

int main(int argc, char **argv)
{
    QCoreApplication app(argc, argv);
    QTemporaryDir folder;
    DatabaseService service(folder.path());
    service.init(AccountScope());

    constexpr qint64 small = 1, large = 2, written = 3;
    QCoro::waitFor(service.upsertMessages(samples(1, 1'000, small)));
    for (int part = 0; part < 10; ++part)
        QCoro::waitFor(service.upsertMessages(samples(10'000 + part * 10'000, 10'000, large)));

    SQLite::Database bare(folder.filePath(AccountScope().dbFileName()).toStdString(), SQLite::OPEN_READWRITE, 5000);
    bare.exec("PRAGMA synchronous = NORMAL");
    const auto rows = rowsOf(bare, "id BETWEEN 10000 AND 10099");
    std::string places = "?";
    for (size_t column = 1; column < rows.front().size(); ++column)
        places += ", ?";
    SQLite::Statement insert(bare, "INSERT INTO db_messages VALUES (" + places + ")");
    SQLite::Statement newest(bare, "SELECT * FROM db_messages WHERE chat_id = 2 ORDER BY created_at DESC, abs(id) DESC LIMIT 50");

    qint64 nextId = 1'000'000;
    QList<Message> batch;
    const auto write = [&] { QCoro::waitFor(service.upsertMessages(batch)); };
    const auto writeBare = [&] {
        SQLite::Transaction transaction(bare);
        for (const auto &row : rows) {
            insert.reset();
            insert.bind(1, int64_t(nextId++));
            insert.bind(2, int64_t(written));
            for (size_t column = 2; column < row.size(); ++column)
                insert.bind(int(column) + 1, row[column]);
            insert.exec();
        }
        transaction.commit();
    };
    const double insertion = measure::nanoseconds(writeBare);
    measure::print("write 100 new messages in one batch", measure::nanoseconds([&] {
        batch = samples(nextId, 100, written);
        nextId += 100;
        write();
    }), "the bare statement", insertion);
    measure::print("write the same 100 messages again", measure::nanoseconds(write), "the bare statement", insertion);

    const auto window = [&service](qint64 chatId, int size) {
        return measure::nanoseconds([&] { measure::keep(QCoro::waitFor(service.getMessages(chatId, size))); });
    };
    const double inLarge = window(large, 50);
    measure::print("read 50 messages out of 100,000", inLarge, "the bare statement", measure::nanoseconds([&] {
        newest.reset();
        while (newest.executeStep()) {
            for (int column = 0; column < newest.getColumnCount(); ++column)
                measure::keep(newest.getColumn(column).getString());
        }
    }));
    measure::print("read 50 messages out of 100,000", inLarge, "out of 1,000", window(small, 50));

    // What stands nowhere is looked for everywhere: in all texts, in whatever letter case.
    MessagesRepository repository(service.database());
    SQLite::Statement like(bare, "SELECT count(*) FROM db_messages WHERE text LIKE '%ИГОЛКА%'");
    measure::print("search 100,000 messages of all chats", measure::nanoseconds([&] {
        measure::keep(QCoro::waitFor(repository.searchAll({small}, "ИГОЛКА")));
    }), "a bare LIKE", measure::nanoseconds([&] {
        like.reset();
        like.executeStep();
    }));
}
