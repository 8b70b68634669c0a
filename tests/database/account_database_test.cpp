#include "database/account_database.h"
#include "kit/waiting.h"
#include "repositories/message_rows.h"
#include "repositories/unsent_changes_repository.h"

#include <QProcess>
#include <QSignalSpy>
#include <QTemporaryDir>

#include <cstdio>

static Message message(qint64 id, qint64 chatId = 1, const QString &text = {})
{
    Message made;
    made.id = id;
    made.chatId = chatId;
    made.createdAt = QDateTime::fromSecsSinceEpoch(1'700'000'000 + id);
    made.text = text;
    return made;
}

static auto storing(const Message &message)
{
    return [message](SQLite::Database &db) { message_rows::upsert(db, message); };
}

static int count(SQLite::Database &db)
{
    return db.execAndGet("SELECT count(*) FROM db_messages").getInt();
}

static QByteArray contentOf(const QString &path)
{
    QFile file(path);
    return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
}

static void writeFile(const QString &path, const QByteArray &content)
{
    QFile file(path);
    QVERIFY(file.open(QFile::WriteOnly));
    file.write(content);
}

class AccountDatabaseTest : public QObject
{
Q_OBJECT
    QTemporaryDir m_folder;

    QString newPath() const { return m_folder.filePath(QString::fromLatin1(QTest::currentTestFunction()) + ".db"); }

private slots:
    void bringsOlderFilesUpToDate()
    {
        {
            SQLite::Database old(newPath().toStdString(), SQLite::OPEN_READWRITE | SQLite::OPEN_CREATE);
            old.exec("CREATE TABLE db_messages (id INTEGER PRIMARY KEY, chat_id INTEGER NOT NULL, user_id INTEGER NOT NULL, "
                     "user_json TEXT, body TEXT, type TEXT NOT NULL, status TEXT NOT NULL, reply_to_id INTEGER, "
                     "reply_to_json TEXT, created_at INTEGER NOT NULL, edited_at INTEGER, attachments_json TEXT, "
                     "reactions_json TEXT, forwarded_json TEXT, honeycomb_json TEXT, media_group_id TEXT, meta_json TEXT, "
                     "client_op_id TEXT, sticker_path TEXT, sticker_age_restricted INTEGER NOT NULL DEFAULT 0)");
            old.exec("INSERT INTO db_messages (id, chat_id, user_id, body, type, status, created_at, forwarded_json) "
                     "VALUES (5, 2, 3, 'Привет', 'text', 'read', 1700000000, '{\"user_id\":9}')");
            old.exec("CREATE TABLE db_transcripts (message_id INTEGER PRIMARY KEY)");
            old.exec("CREATE TABLE db_outbox (id INTEGER PRIMARY KEY, status TEXT, last_error TEXT)");
            old.exec("INSERT INTO db_outbox (status, last_error) VALUES ('failed', 'stale after 11m: HTTP 503: down'), "
                     "('failed', 'HTTP 401: Unauthenticated.'), ('failed', 'HTTP 403: no'), ('retry', 'HTTP 500: oops')");
            old.exec("PRAGMA user_version = 1");
        }
        AccountDatabase database(newPath());
        const auto found = resultOf(database.read([](SQLite::Database &db) { return message_rows::find(db, 5); }));
        QVERIFY(found);
        QCOMPARE(found->text, "Привет");
        QCOMPARE(found->createdAt.toSecsSinceEpoch(), 1'700'000'000);
        QCOMPARE(found->forwardedFrom->userId, 9);
        const auto failures = resultOf(database.read([](SQLite::Database &db) {
            return db.execAndGet("SELECT group_concat(ifnull(failure, '-')) FROM db_outbox").getString();
        }));
        QCOMPARE(failures, "age,signed out,refusal,-");
    }

    void setsAsideWhatItCannotRead_data()
    {
        QTest::addColumn<QByteArray>("content");

        SQLite::Database newer(m_folder.filePath("newer.db").toStdString(), SQLite::OPEN_READWRITE | SQLite::OPEN_CREATE);
        newer.exec("CREATE TABLE other (id INTEGER); PRAGMA user_version = 999");
        {
            AccountDatabase database(m_folder.filePath("whole.db"));
            resultOf(database.write(storing(message(1))));
        }
        QByteArray damaged = contentOf(m_folder.filePath("whole.db"));
        damaged.replace(100, damaged.size() - 100, QByteArray(damaged.size() - 100, 'x'));

        QTest::newRow("no database") << QByteArray("holiday pictures, honestly. ").repeated(100);
        QTest::newRow("zeros") << QByteArray(damaged.size(), 0);
        QTest::newRow("damaged pages") << damaged;
        QTest::newRow("a newer program's") << contentOf(m_folder.filePath("newer.db"));
    }

    void setsAsideWhatItCannotRead()
    {
        QFETCH(QByteArray, content);
        const QTemporaryDir folder;
        writeFile(folder.filePath("kolta.db"), content);
        AccountDatabase database(folder.filePath("kolta.db"));
        QSignalSpy losses(&database, &AccountDatabase::begunAnew);
        resultOf(database.write(storing(message(1))));
        QCOMPARE(resultOf(database.read(&count)), 1);
        QCOMPARE(losses.size(), 1);
        const QStringList kept = QDir(folder.path()).entryList({"kolta.db.unreadable-*"});
        QCOMPARE(kept.size(), 1);
        QVERIFY(contentOf(folder.filePath(kept.first())) == content);
    }

    void whatIsUnsentOutlivesADamage()
    {
        int page = 0;
        {
            AccountDatabase database(newPath());
            resultOf(database.write(storing(message(1))));
            resultOf(database.write(storing(message(-5))));
            resultOf(database.write(storing(message(-7, 1, QString(20'000, 'z')))));
            Message arrived = message(-6);
            arrived.meta = QJsonObject{{"client_op_id", "arrived"}};
            resultOf(database.write(storing(arrived)));
            resultOf(database.write([](SQLite::Database &db) {
                db.exec("INSERT INTO db_outbox (client_op_id, op_type, payload_json, next_attempt_at, status, created_at) "
                        "VALUES ('arrived', 'send_message', '{}', 0, 'done', 0)");
            }));
            resultOf(UnsentChangesRepository(database).put({.temporaryId = -5, .clientOpId = "operation", .chatId = 1}));
            page = resultOf(database.read([](SQLite::Database &db) {
                return db.execAndGet("SELECT rootpage FROM sqlite_schema WHERE name = 'db_chats'").getInt();
            }));
        }
        QByteArray damaged = contentOf(newPath());
        const int pageSize = 4096;
        const int middleOfText = int(damaged.indexOf(QByteArray(4000, 'z'))) / pageSize + 1;       // of one message
        for (const int lost : {page, middleOfText})
            damaged.replace((lost - 1) * pageSize, pageSize, QByteArray(pageSize, 'x'));
        writeFile(newPath(), damaged);
        AccountDatabase database(newPath());
        resultOf(database.read([](SQLite::Database &db) { db.execAndGet("SELECT count(*) FROM db_chats"); }));
        QVERIFY(resultOf(database.read([](SQLite::Database &db) { return message_rows::find(db, -5); })));
        QCOMPARE(resultOf(UnsentChangesRepository(database).all()).size(), 1);
        QCOMPARE(resultOf(database.read(&count)), 1);
    }

    void whatIsUnsentOutlivesAnotherVersion_data()
    {
        QTest::addColumn<QString>("change");
        QTest::newRow("a column less") << "ALTER TABLE db_messages DROP COLUMN sticker_path";
        QTest::newRow("a column more") << "ALTER TABLE db_messages ADD COLUMN mood TEXT";
        QTest::newRow("an older queue") << "ALTER TABLE db_outbox DROP COLUMN failure";
        QTest::newRow("no queue") << "DROP TABLE db_outbox";
    }
    void whatIsUnsentOutlivesAnotherVersion()
    {
        QFETCH(QString, change);
        const QTemporaryDir folder;
        const QString path = folder.filePath("kolta.db");
        {
            AccountDatabase database(path);
            resultOf(database.write(storing(message(-5, 1, "unsent"))));
            resultOf(database.read([change](SQLite::Database &db) {
                db.exec("INSERT INTO db_outbox (client_op_id, op_type, payload_json, next_attempt_at, last_error, status, failure, created_at) "
                        "VALUES ('late', 'send_message', '{}', 0, 'stale after 11m', 'failed', 'age', 0)");
                db.exec(change.toStdString() + "; PRAGMA user_version = 999");
            }));
        }
        AccountDatabase database(path);
        const auto found = resultOf(database.read([](SQLite::Database &db) { return message_rows::find(db, -5); }));
        QVERIFY(found);
        QCOMPARE(found->text, "unsent");
        QCOMPARE(found->chatId, 1);
        QCOMPARE(resultOf(database.read([](SQLite::Database &db) {
            return db.execAndGet("SELECT count(*) FROM db_outbox WHERE failure IS NOT 'age'").getInt();
        })), 0);
    }

    void whatIsUnsentOutlivesAMissingEnd()
    {
        {
            AccountDatabase database(newPath());
            resultOf(database.write(storing(message(-5))));
            resultOf(database.write(storing(message(1, 1, QString(100'000, 'x')))));
        }
        QVERIFY(QFile::resize(newPath(), QFile(newPath()).size() - 50'000));
        AccountDatabase database(newPath());
        QVERIFY(resultOf(database.read([](SQLite::Database &db) { return message_rows::find(db, -5); })));
    }

    void keepsWhatItHasWhenTheDiskIsFull()
    {
        AccountDatabase database(newPath());
        resultOf(database.write(storing(message(1))));
        resultOf(database.read([](SQLite::Database &db) { db.exec("PRAGMA max_page_count = 30"); }));
        QSignalSpy changes(&database, &AccountDatabase::tablesChanged);
        QVERIFY_EXCEPTION_THROWN(resultOf(database.write([](SQLite::Database &db) {
            message_rows::upsert(db, message(2));
            message_rows::upsert(db, message(3, 1, QString(500'000, 'x')));
        })), DatabaseError);
        QCOMPARE(changes.size(), 0);
        QCOMPARE(resultOf(database.read(&count)), 1);

        resultOf(database.read([](SQLite::Database &db) { db.exec("PRAGMA max_page_count = 100000"); }));
        resultOf(database.write(storing(message(2))));
        QCOMPARE(resultOf(database.read(&count)), 2);
    }

    void losesNoCommittedRowWhenKilled()
    {
        QProcess writer;
        writer.start(QCoreApplication::applicationFilePath(), {"--write-until-killed", newPath()});
        QByteArray written;
        while (written.count('\n') < 200) {
            QVERIFY(writer.waitForReadyRead());
            written += writer.readAll();
        }
        writer.kill();
        writer.waitForFinished();
        written += writer.readAll();

        AccountDatabase database(newPath());
        const int last = written.left(written.lastIndexOf('\n')).split('\n').last().toInt();
        QVERIFY(last >= 200);
        QVERIFY(resultOf(database.read(&count)) >= last);
        QCOMPARE(resultOf(database.read([](SQLite::Database &db) {
            return QString::fromUtf8(db.execAndGet("PRAGMA integrity_check").getText());
        })), "ok");
    }

    void isForItsOwnerAlone()
    {
        AccountDatabase database(newPath());
        resultOf(database.write(storing(message(1))));
        for (const QString &path : {newPath(), newPath() + "-wal"})
            QVERIFY(!(QFile::permissions(path) & (QFile::ReadGroup | QFile::ReadOther)));
    }

    void announcesChangesBeforeTheResult()
    {
        AccountDatabase database(newPath());
        resultOf(database.write([](SQLite::Database &db) {
            for (const Message &each : {message(1, 7), message(2, 8), message(3, 9)})
                message_rows::upsert(db, each);
        }));
        QStringList events;
        connect(&database, &AccountDatabase::tablesChanged, this, [&](const QSet<QString> &tables) {
            QStringList names = tables.values();
            names.sort();
            events << names.join(' ');
        });
        connect(&database, &AccountDatabase::messagesChanged, this, [&](const QSet<qint64> &chatIds) {
            QList<qint64> ids = chatIds.values();
            std::sort(ids.begin(), ids.end());
            for (const qint64 id : ids)
                events << QString::number(id);
        });
        const auto run = [&](const char *sql) {
            resultOf(database.write([sql](SQLite::Database &db) { db.exec(sql); }));
            events << "done";
        };
        run("UPDATE db_messages SET chat_id = 5 WHERE id = 1; INSERT INTO db_chat_clears VALUES (1, 2, 3, 4)");
        run("UPDATE db_messages SET text = 'x' WHERE id = 77");
        run("DELETE FROM db_messages");
        QCOMPARE(events, (QStringList{"db_chat_clears db_messages", "5", "7", "done", "done", "db_messages", "5", "8", "9", "done"}));
    }

    void writingTheSameAgainIsNoChange()
    {
        AccountDatabase database(newPath());
        Message sent = message(1, 1, "x");
        sent.meta = QJsonObject{{"client_op_id", "a"}};
        resultOf(database.write(storing(sent)));
        QSignalSpy changes(&database, &AccountDatabase::messagesChanged);
        resultOf(database.write(storing(sent)));
        QCOMPARE(changes.size(), 0);
        sent.editedAt = sent.createdAt;
        resultOf(database.write(storing(sent)));
        QCOMPARE(changes.size(), 1);
    }
};

// Stores one message after the other, and prints the number of each when it is committed.
static QCoro::Task<> writeUntilKilled(AccountDatabase &database)
{
    for (qint64 id = 1;; ++id) {
        auto writing = database.write(storing(message(id)));
        co_await writing;
        std::printf("%lld\n", id);
        std::fflush(stdout);
    }
}

int main(int argc, char **argv)
{
    QCoreApplication app(argc, argv);
    if (argc == 3 && qstrcmp(argv[1], "--write-until-killed") == 0) {
        AccountDatabase database(QString::fromLocal8Bit(argv[2]));
        writeUntilKilled(database);
        return app.exec();
    }
    AccountDatabaseTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "account_database_test.moc"
