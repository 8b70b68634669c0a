#include "kit/waiting.h"
#include "repositories/message_rows.h"
#include "repositories/message_stream.h"

#include <QTemporaryDir>

class MessagesRepositoryTest : public QObject
{
Q_OBJECT
    std::unique_ptr<QTemporaryDir> m_folder;
    std::unique_ptr<AccountDatabase> m_database;
    std::unique_ptr<MessagesRepository> m_repository;

    static Message message(qint64 id, const QString &text = {}, qint64 chatId = 7)
    {
        Message made;
        made.id = id;
        made.chatId = chatId;
        made.text = text;
        made.createdAt = QDateTime::fromSecsSinceEpoch(1'700'000'000 + std::abs(id));
        return made;
    }

    void store(const QList<Message> &messages)
    {
        resultOf(m_database->write([messages](SQLite::Database &db) {
            for (const Message &each : messages)
                message_rows::upsert(db, each);
        }));
    }

    void storeRange(qint64 first, qint64 last)
    {
        QList<Message> messages;
        for (qint64 id = first; id <= last; ++id)
            messages.append(message(id));
        store(messages);
    }

    static QList<qint64> idsOf(const QList<Message> &messages)
    {
        QList<qint64> ids;
        for (const Message &each : messages)
            ids.append(each.id);
        return ids;
    }

private slots:
    void init()
    {
        m_folder = std::make_unique<QTemporaryDir>();
        m_database = std::make_unique<AccountDatabase>(m_folder->filePath("a.db"));
        m_repository = std::make_unique<MessagesRepository>(*m_database);
    }

    void cleanup()
    {
        m_repository.reset();
        m_database.reset();
    }

    void showsTheWindowAndFollowsIt()
    {
        storeRange(1, 600);
        const auto stream = m_repository->watchByChat(7);
        QList<Message> shown;
        int times = 0;
        connect(stream.get(), &MessageStream::emitted, this, [&](const QList<Message> &messages) {
            shown = messages;
            ++times;
        });
        const auto showsFrom = [&](qint64 first, qint64 last) {
            return waitUntil([&] { return !shown.isEmpty() && shown.first().id == first && shown.last().id == last; });
        };
        QVERIFY(showsFrom(101, 600));

        store({message(601)});
        QVERIFY(showsFrom(102, 601));
        m_repository->expandWindow(7);
        QVERIFY(showsFrom(1, 601));
        QCOMPARE(m_repository->windowSizeFor(7), 1000);
        m_repository->resetWindow(7);
        QVERIFY(showsFrom(102, 601));

        QVERIFY(resultOf(m_repository->ensureMessageInWindow(7, 200)));
        QCOMPARE(m_repository->windowSizeFor(7), 500);
        QVERIFY(resultOf(m_repository->ensureMessageInWindow(7, 50)));
        QCOMPARE(m_repository->windowSizeFor(7), 571);
        QVERIFY(showsFrom(31, 601));
        QVERIFY(!resultOf(m_repository->ensureMessageInWindow(8, 50)));

        times = 0;
        store({message(900, {}, 8)});
        m_repository->expandWindow(8);
        resultOf(m_repository->countByChat(7));     // would come after a reading of the window
        QCOMPARE(times, 0);

        m_repository->disposeAll();
        store({message(602)});
        resultOf(m_repository->countByChat(7));
        QCOMPARE(times, 0);
    }

    void newestMessagesComeAheadOfTheRest()
    {
        storeRange(1, 600);
        const auto stream = m_repository->watchByChat(7, 60);
        QList<qint64> oldest;
        connect(stream.get(), &MessageStream::emitted, this, [&](const QList<Message> &messages) {
            oldest.append(messages.first().id);
            QCOMPARE(messages.last().id, 600);
        });
        QVERIFY(waitUntil([&] { return oldest.size() == 2; }));
        QCOMPARE(oldest, (QList<qint64>{541, 101}));
    }

    void answersManyChangesTogether()
    {
        const auto stream = m_repository->watchByChat(7);
        int times = 0;
        QList<Message> shown;
        connect(stream.get(), &MessageStream::emitted, this, [&](const QList<Message> &messages) {
            shown = messages;
            ++times;
        });
        for (int id = 1; id <= 300; ++id)
            m_database->write([id](SQLite::Database &db) { message_rows::upsert(db, message(id)); });
        QVERIFY(waitUntil([&] { return shown.size() == 300; }));
        QVERIFY2(times < 100, qPrintable(QString::number(times)));
    }

    void survivesItsEndInTheMiddleOfAReading()
    {
        auto stream = m_repository->watchByChat(7);
        connect(stream.get(), &MessageStream::emitted, this, [&] { stream.reset(); });
        QVERIFY(waitUntil([&] { return !stream; }));
        stream = m_repository->watchByChat(7);
        stream.reset();
        QCOMPARE(resultOf(m_repository->countByChat(7)), 0);
    }

    void readsPagesAroundAMessage()
    {
        storeRange(1, 100);
        store({message(50, {}, 7), message(1000, {}, 8)});
        const auto around = resultOf(m_repository->loadAround(7, 50));
        QCOMPARE(around->size(), 81);
        QCOMPARE(around->first().id, 10);
        QCOMPARE(around->last().id, 90);
        QVERIFY(!resultOf(m_repository->loadAround(7, 1000)));
        QVERIFY(!resultOf(m_repository->hasMessage(7, 1000)));
        QCOMPARE(idsOf(resultOf(m_repository->loadOlderThan(7, message(4)))), (QList<qint64>{1, 2, 3}));
        QCOMPARE(resultOf(m_repository->loadNewerThan(7, message(50))).last().id, 90);
    }

    void searchesInAnyLetterCase()
    {
        store({message(1, "Привет, мир"), message(2, "ПРИВЕТ"), message(3, "прив"), message(4, "100% sure"), message(5, "100 sure"),
               message(6, "привет", 8), message(7, "Привет", 9), message(-8, "привет")});
        QCOMPARE(resultOf(m_repository->searchIds(7, " приВЕТ ")), (QList<qint64>{-8, 2, 1}));
        QCOMPARE(resultOf(m_repository->searchIds(7, "0% S")), (QList<qint64>{4}));
        QVERIFY(resultOf(m_repository->searchIds(7, "  ")).isEmpty());
        QCOMPARE(idsOf(resultOf(m_repository->searchAll({9}, "привет"))), (QList<qint64>{6, 2, 1}));
        QVERIFY(resultOf(m_repository->searchAll({}, " ")).isEmpty());

        storeRange(100, 20'200);            // more than one part of the search
        store({message(150, "Привет"), message(20'100, "Привет")});
        Message early = message(20'000, "Привет");
        early.createdAt = message(3).createdAt;
        store({early});
        QCOMPARE(idsOf(resultOf(m_repository->searchAll({8, 9}, "привет"))), (QList<qint64>{20'100, 150, 20'000, 2, 1}));
    }

    void findsMessagesByTheirAttachments()
    {
        const auto with = [](qint64 id, const QString &type, const QString &filename) {
            Message made = message(id);
            made.attachments = {Attachment{.id = id, .type = type, .path = "p", .filename = filename}};
            return made;
        };
        store({with(1, "image", "a"), with(2, "video", "a"), with(3, "file", "\"type\":\"image\""), message(4), with(5, "image", "b")});
        QCOMPARE(idsOf(resultOf(m_repository->messagesWithAttachmentType(7, {"image"}))), (QList<qint64>{5, 1}));
        QCOMPARE(idsOf(resultOf(m_repository->messagesWithAttachmentType(7, {"image", "video"}))), (QList<qint64>{5, 2, 1}));
        QVERIFY(resultOf(m_repository->messagesWithAttachmentType(7, {})).isEmpty());
    }
};

QTEST_GUILESS_MAIN(MessagesRepositoryTest)
#include "messages_repository_test.moc"
