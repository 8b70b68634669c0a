/*
 * Checks that the watched list of chats keeps its order through writes and removals, and that the
 * members of a group are written again only when they differ. Each test has a database in a
 * temporary folder of its own. Writes are waited for, whereas the stream tells its list later,
 * hence QTRY_COMPARE.
 */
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
        // A time of 0 leaves the field empty, so the chat has no creation time or no last message.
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
        // A chat is placed by its last message, or by its creation if it has none; the latest
        // comes first, then the higher id. Chats 4 and 2 both count as 30, chat 1 as 10 in spite
        // of its creation at 50, and 5 and 3 have no time: 42153.
        write({chat(1, 50, 10), chat(2, 30, 0), chat(3, 0, 0), chat(4, 1, 30), chat(5, 0, 0)});

        QString shown;
        // The repository is a temporary that is gone after this line, so the stream has to live on
        // without it.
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

    void writesTheMembersOfALargeGroupOnlyWhenTheyChange()
    {
        QTemporaryDir folder;
        AccountDatabase database(folder.filePath("a.db"));
        Chat group{.id = 1, .type = "group"};
        for (qint64 id = 1; id <= 150; ++id)
            group.members.append(User{.id = id, .name = "Anna"});
        const auto write = [&] {
            resultOf(database.write([group](SQLite::Database &db) { chat_rows::upsert(db, group, QDateTime::currentDateTime()); }));
        };
        // The highest version among the member rows, or 0 without rows. If it is unchanged after a
        // write, no member was written anew.
        const auto version = [&] {
            return resultOf(database.read([](SQLite::Database &db) {
                return qint64(db.execAndGet("SELECT ifnull(max(version), 0) FROM db_group_members").getInt64());
            }));
        };
        // One reader serves all the reads, so whatever it keeps between them must not hide a later
        // change.
        chat_rows::ListReader reader;
        const auto stored = [&] {           // how many members each way of reading finds
            const QList<Chat> all = resultOf(database.read(&chat_rows::lastWrittenFirst));
            const QList<Chat> listed = resultOf(database.read([&reader](SQLite::Database &db) { return reader.read(db); }));
            return QString("%1 %2").arg(all.constFirst().members.size()).arg(listed.constFirst().members.size());
        };
        write();
        const qint64 first = version();
        QCOMPARE(stored(), "150 150");
        group.name = "Another";
        write();
        QCOMPARE(version(), first);
        QCOMPARE(stored(), "150 150");

        // The shorter list is written and then undone by the exception. The next write() has to
        // store it all the same: if the failed attempt were remembered as done, 150 members would
        // stay.
        group.members.removeLast();
        QVERIFY_EXCEPTION_THROWN(resultOf(database.write([group](SQLite::Database &db) {
            chat_rows::upsert(db, group, QDateTime::currentDateTime());
            throw std::runtime_error("undone");
        })), std::runtime_error);
        QCOMPARE(stored(), "150 150");
        write();
        QCOMPARE(stored(), "149 149");
        group.members = group.members.first(20);
        write();
        QCOMPARE(stored(), "20 20");
    }
};

QTEST_GUILESS_MAIN(ChatsRepositoryTest)
#include "chats_repository_test.moc"
