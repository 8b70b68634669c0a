#include "kit/waiting.h"
#include "repositories/chats_repository.h"

#include <QTemporaryDir>

class ChatsRepositoryTest : public QObject
{
Q_OBJECT
private slots:
    void emitsTheListInItsOrder()
    {
        const auto at = [](int second) { return QDateTime::fromSecsSinceEpoch(1'700'000'000 + second); };
        const auto chat = [&](qint64 id, int createdAt, int lastMessageAt, const QString &name = {}) {
            Chat made{.id = id, .type = "group", .name = name};
            if (createdAt)
                made.createdAt = at(createdAt);
            if (lastMessageAt)
                made.lastMessage = Message{.id = 1, .chatId = id, .createdAt = at(lastMessageAt)};
            return made;
        };
        QTemporaryDir folder;
        AccountDatabase database(folder.filePath("a.db"));
        const auto write = [&](QList<Chat> chats) {
            resultOf(database.write([chats](SQLite::Database &db) {
                for (const Chat &each : chats)
                    chat_rows::upsert(db, each, each.createdAt.value_or(QDateTime::currentDateTime()));
            }));
        };
        write({chat(1, 50, 10), chat(2, 30, 0), chat(3, 0, 0), chat(4, 1, 30), chat(5, 0, 0)});

        QString shown;
        const auto stream = ChatsRepository(database).watchAll();
        connect(stream.get(), &ChatStream::emitted, this, [&](const QList<Chat> &chats) {
            shown.clear();
            for (const Chat &each : chats)
                shown += QString::number(each.id) + each.name;
        });
        QTRY_COMPARE(shown, "42153");
        write({chat(1, 50, 60, "x")});
        QTRY_COMPARE(shown, "1x4253");
        resultOf(database.write([](SQLite::Database &db) { chat_rows::remove(db, 4); }));
        QTRY_COMPARE(shown, "1x253");
    }
};

QTEST_GUILESS_MAIN(ChatsRepositoryTest)
#include "chats_repository_test.moc"
