#include "providers/chat/list/chat_list.h"
#include "providers/chat/list/preview_order.h"
#include "providers/chat/messages/album.h"
#include "providers/chat/messages/message_line.h"

#include <QRandomGenerator>
#include <QTest>

class MessageOrderTest : public QObject
{
    Q_OBJECT

    static constexpr qint64 anna = 1;
    static constexpr qint64 boris = 2;

    static MessagePtr message(qint64 id, qint64 user, int minute)
    {
        Message message;
        message.id = id;
        message.userId = user;
        message.createdAt = QDateTime(QDate(2026, 1, 15), QTime(12, 0)).addSecs(60 * minute);
        return std::make_shared<const Message>(message);
    }

    static QList<qint64> idsOf(const MessageList &messages)
    {
        QList<qint64> ids;
        for (const MessagePtr &message : messages)
            ids.append(message->id);
        return ids;
    }

private slots:
    void messagesComeInOrder_data()
    {
        QTest::addColumn<MessagePtr>("earlier");
        QTest::addColumn<MessagePtr>("later");
        QTest::newRow("by time") << message(9, anna, 0) << message(5, boris, 5);
        QTest::newRow("an unsent one after another person's later one") << message(5, boris, 5) << message(-1000, anna, 0);
        QTest::newRow("an unsent one before the author's own later one") << message(-1000, anna, 0) << message(5, anna, 5);
        QTest::newRow("at the same moment, by id") << message(5, anna, 0) << message(6, boris, 0);
        QTest::newRow("at the same moment, by absolute id") << message(900, anna, 0) << message(-1000, anna, 0);
    }

    void messagesComeInOrder()
    {
        QFETCH(MessagePtr, earlier);
        QFETCH(MessagePtr, later);
        QVERIFY(chronoCompare(*earlier, *later) < 0);
        QVERIFY(chronoCompare(*later, *earlier) > 0);
        QCOMPARE(chronoCompare(*later, *later), 0);
    }

    // Each word is a message: who sent it, and under which number.
    void whatIsAnAlbum_data()
    {
        QTest::addColumn<QString>("albums");
        QTest::newRow("sent in a row") << "anna:7 anna:7 anna:7";
        QTest::newRow("two") << "anna:7 anna:7|anna:8 anna:8";
        QTest::newRow("without a number") << "anna:|anna:";
        QTest::newRow("cut by a text") << "anna:7 anna:7|anna:|anna:7";
        QTest::newRow("somebody else takes its number") << "anna:7 anna:7|boris:7|anna:7";
        QTest::newRow("too long for one") << "boris:7|" + QString("anna:7 ").repeated(100).trimmed() + "|anna:7 anna:7";
    }
    void whatIsAnAlbum()
    {
        QFETCH(QString, albums);
        MessageList messages;
        QList<MessageList> expected;
        for (const QString &album : albums.split('|')) {
            expected.append(MessageList());
            for (const QString &part : album.split(' ')) {
                Message sent = *message(messages.size() + 1, part.startsWith("anna") ? anna : boris, 0);
                sent.mediaGroupId = part.section(':', 1);
                messages.append(std::make_shared<const Message>(sent));
                expected.last().append(messages.last());
            }
        }
        const QHash<qint64, MessageList> found = albumsAmong(messages);
        for (const MessageList &album : expected) {
            for (const MessagePtr &part : album)
                QCOMPARE(found.value(part->id), album.size() > 1 ? album : MessageList());
        }
    }

    // Anna wrote the unsent one while her clock was slow, and what was cleared wrongly has come back since.
    void theNewestIsFoundWhereverItStands()
    {
        const MessagePtr newest = message(8, boris, 60);
        const MessageList messages{newest, message(-1000, anna, 10), message(7, anna, 30)};
        QCOMPARE(newestReadable(messages, [](qint64) { return false; }), newest);
    }

    // T of Anna at 10, R of Boris at 60, S of Anna at 30: T after R, R after S, S after T.
    void sortingSurvivesAnOrderThatContradictsItself()
    {
        QRandomGenerator random(7);
        MessageList messages;
        for (int i = 1; i <= 3000; ++i)
            messages.append(message(random.bounded(3) ? i : -i, random.bounded(2) ? anna : boris, random.bounded(500)));
        QSet<MessagePtr> before(messages.begin(), messages.end());
        sortMessages(messages);
        QCOMPARE(QSet<MessagePtr>(messages.begin(), messages.end()), before);
    }

    // Whatever is done to a line, it holds what a plain list would, and lists that were handed out stay as they were.
    void aLineKeepsItsOrderAndItsSnapshots()
    {
        QRandomGenerator random(11);
        MessageLine line;
        QMap<std::pair<QDateTime, qint64>, MessagePtr> plain;
        for (int step = 0; step < 5000; ++step) {
            const MessageList snapshot = line.list();
            const QList<qint64> seen = idsOf(snapshot);
            const qint64 id = random.bounded(1, 400);
            const MessagePtr present = line.find(id);
            if (!present) {
                const MessagePtr added = message(id, anna, random.bounded(300));
                line.insert(added);
                plain.insert({added->createdAt, id}, added);
            } else if (random.bounded(2)) {
                QVERIFY(line.remove(id));
                plain.remove({present->createdAt, id});
            } else {
                const auto changed = std::make_shared<const Message>(*present);
                line.replace(present, changed);
                plain.insert({present->createdAt, id}, changed);
            }
            QCOMPARE(line.list(), plain.values());
            QCOMPARE(idsOf(snapshot), seen);
        }
    }

    void aMovedMessageTakesItsPlaceWithTheNextOne()
    {
        MessageLine line({message(1, anna, 1), message(2, anna, 2), message(3, anna, 3)});
        line.insert(message(4, anna, 4));
        line.replace(line.find(1), message(1, anna, 9));
        QCOMPARE(idsOf(line.list()), (QList<qint64>{1, 2, 3, 4}));
        line.insert(message(5, anna, 5));
        QCOMPARE(idsOf(line.list()), (QList<qint64>{2, 3, 4, 5, 1}));
    }

    void temporaryMessagesAreFoundAmongAll()
    {
        MessageLine line({message(-30, anna, 3), message(1, anna, 1)});
        line.insert(message(-20, anna, 2));
        line.prepend({message(-10, anna, 0), message(1, anna, 1)});
        QCOMPARE(idsOf(line.list()), (QList<qint64>{-10, 1, -20, -30}));
        QCOMPARE(idsOf(line.temporaries()), (QList<qint64>{-10, -20, -30}));
        line.replace(line.find(-20), message(7, anna, 2));
        line.remove(-30);
        QCOMPARE(idsOf(line.temporaries()), QList<qint64>{-10});
        QVERIFY(line.find(7));
    }
};

QTEST_GUILESS_MAIN(MessageOrderTest)
#include "message_order_test.moc"
