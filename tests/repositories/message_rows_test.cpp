/*
 * Writes messages into a database and reads them back, to check that their fields survive, that
 * pages come in order, and that a confirmed message finds its place among the temporary ones,
 * whose ids are negative. The functions under test take an open database, so each job runs inside
 * a write and its result is waited for. All the tests use one file.
 */
#include "database/account_database.h"
#include "kit/waiting.h"
#include "repositories/message_rows.h"

#include <QTemporaryDir>

class MessageRowsTest : public QObject
{
Q_OBJECT
    QTemporaryDir m_folder;
    std::unique_ptr<AccountDatabase> m_database;

    static QDateTime at(qint64 second) { return QDateTime::fromSecsSinceEpoch(1'700'000'000 + second); }

    static Message message(qint64 id, qint64 second, const QString &text = {})
    {
        Message made;
        made.id = id;
        made.chatId = 7;
        made.userId = 3;
        made.createdAt = at(second);
        made.text = text;
        return made;
    }

    // Runs the job as a write even if it just reads, and waits for what it returns.
    auto inDatabase(auto job) { return resultOf(m_database->write(job)); }

private slots:
    void init()
    {
        m_database = std::make_unique<AccountDatabase>(m_folder.filePath("a.db"));
        // The folder lasts for all the tests, and so would the rows of the test before.
        inDatabase([](SQLite::Database &db) { db.exec("DELETE FROM db_messages"); });
    }

    void keepsEveryField()
    {
        // The quoted message is itself an answer: its replyToId has to survive, though no message
        // 2 is stored.
        Message quoted = message(4, 1, "first");
        quoted.replyToId = 2;
        Message full = message(5, 2, "Привет\nмир");
        full.user = User{.id = 3, .name = "Анна", .avatar = "a/b.jpg"};
        full.type = "image";
        full.status = MessageStatus::read;
        full.replyToId = 4;
        full.replyTo = std::make_shared<const Message>(quoted);
        full.editedAt = at(9);
        full.attachments = {Attachment{.id = 1, .type = "image", .path = "p.jpg", .width = 3, .height = 4}};
        full.reactions = {Reaction{.emoji = "👍", .userId = 3}};
        full.forwardedFrom = ForwardedFrom{.userId = 8, .userName = "Bo"};
        full.honeycomb = Honeycomb{.id = 6, .messageId = 5, .videoUrl = "v.mp4", .duration = 4};
        full.mediaGroupId = "g";
        full.meta = QJsonObject{{"client_op_id", "op-1"}, {"effect", 2}};
        full.stickerPath = "s.webp";
        full.stickerAgeRestricted = true;
        // Not sent yet: a negative id, an attachment known by its local path, and a quoted message
        // that has a temporary id as well.
        Message waiting = message(-5, 3);
        waiting.status = MessageStatus::sending;
        waiting.isSending = true;
        waiting.attachments = {Attachment{.type = "image", .localFilePath = "/home/anna/p.jpg"}};
        waiting.replyTo = std::make_shared<const Message>(message(-4, 2, "not sent either"));

        for (const Message &stored : {full, waiting}) {
            const auto found = inDatabase([stored](SQLite::Database &db) {
                message_rows::upsert(db, stored);
                return message_rows::find(db, stored.id);
            });
            QVERIFY(found == stored);
        }
    }

    // Temporary ids fall as time goes on: -10 was written before -20.
    void placesConfirmedMessageAmongTemporaryOnes()
    {
        const auto times = inDatabase([](SQLite::Database &db) {
            for (const Message &temporary : {message(-10, 5), message(-20, 5), message(-30, 6), message(-40, 20), message(-50, 7)})
                message_rows::upsert(db, temporary);
            // By its id, -15 would come before -20, and its time of 500 would push the confirmed
            // message far back. It is in chat 8, so it must not matter.
            Message elsewhere = message(-15, 500);
            elsewhere.chatId = 8;
            message_rows::upsert(db, elsewhere);

            // The time asked for is 3.4 s, but -10 comes earlier and stands at 5, so the confirmed
            // message moves to 6. Then the later ones are lifted in turn: -30 goes from 6 to 7,
            // -40 stays at 20, and -50 goes from 7 to 21.
            const auto adopted = message_rows::floorPastEarlierTemps(db, 7, -20, at(3).addMSecs(400));
            message_rows::bumpLaterTempsPastAdopted(db, 7, -20, adopted);
            QList<qint64> seconds{adopted.toSecsSinceEpoch()};
            // -20 is still among them with its own 5, the third number of the result, since
            // nothing here removes it.
            for (const Message &left : message_rows::temporaries(db, 7))
                seconds.append(left.createdAt.toSecsSinceEpoch());
            for (qint64 &second : seconds)
                second -= 1'700'000'000;
            return seconds;
        });
        // -10 keeps its time, the confirmed message follows it, and the later ones follow that.
        QCOMPARE(times, (QList<qint64>{6, 5, 5, 7, 20, 21}));
        // 30 is already past the 5 of -10, so the time is left alone.
        QCOMPARE(inDatabase([](SQLite::Database &db) { return message_rows::floorPastEarlierTemps(db, 7, -20, at(30)); }), at(30));
    }

    void readsPagesInOrderOfTimeThenId()
    {
        const auto ids = inDatabase([](SQLite::Database &db) {
            for (const Message &each : {message(1, 1), message(3, 2), message(-2, 2), message(9, 2), message(5, 3), message(4, 4)})
                message_rows::upsert(db, each);
            QList<QList<qint64>> pages;
            // By time, then id, the rows are 1, -2, 3, 9, 5, 4. The message a page starts from is
            // left out, and a limited page before it takes the nearest rows: 9 and 5 before 4, not
            // 1 and -2. Pages run from old to new.
            for (const auto &page : {message_rows::newest(db, 7, 3), message_rows::before(db, message(3, 2), 9),
                                     message_rows::before(db, message(4, 4), 2), message_rows::after(db, message(3, 2), 2)}) {
                pages.append(QList<qint64>());
                for (const Message &each : page)
                    pages.last().append(each.id);
            }
            return pages;
        });
        QCOMPARE(ids, (QList<QList<qint64>>{{9, 5, 4}, {1, -2}, {9, 5}, {9, 5}}));
    }
};

QTEST_GUILESS_MAIN(MessageRowsTest)
#include "message_rows_test.moc"
