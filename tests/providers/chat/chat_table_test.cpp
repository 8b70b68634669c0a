/*
 * Checks the table that holds the chat list in display order, along with its unread totals and its
 * lookups by person and by preview message. Small hand-made lists fix the sorting rules and the
 * special place of an open chat. A long random run then compares a table changed step by step with
 * one filled in a single assign(), which must come out the same.
 */
#include "providers/chat/list/chat_table.h"

#include <QRandomGenerator>
#include <QTest>

// The order of the chat list, as a table: what stands where, and that single changes keep the same order as a whole
// new list.
class ChatTableTest : public QObject
{
Q_OBJECT
    static QDateTime at(int minute) { return QDateTime(QDate(2026, 1, 1), QTime(0, 0)).addSecs(60 * minute); }

    // The minute sets both the creation and the last message, so one number decides the activity.
    // Message ids are the chat id times 100, which keeps them distinct between chats: chat 3 has
    // message 300. The result is const, so a change means putting a new object in.
    static ChatPtr chat(qint64 id, const QString &type, int unread, int minute, bool hasMessage = true)
    {
        Chat made{.id = id, .type = type, .unreadCount = unread, .createdAt = at(minute)};
        if (hasMessage)
            made.lastMessage = Message{.id = id * 100, .chatId = id, .createdAt = at(minute)};
        return std::make_shared<const Chat>(made);
    }

    static QList<qint64> ids(const ChatTable &table)
    {
        QList<qint64> ids;
        for (const ChatPtr &chat : table.rows())
            ids.append(chat->id);
        return ids;
    }

private slots:
    // The rules in falling weight: pins in the order given, then groups with unread messages, then
    // the latest activity, then the higher id.
    void ordersByPinsUnreadActivityAndId_data()
    {
        QTest::addColumn<QList<ChatPtr>>("chats");
        QTest::addColumn<QList<qint64>>("pins");
        QTest::addColumn<QList<qint64>>("order");

        const QList<ChatPtr> quiet{chat(1, "personal", 0, 10), chat(2, "personal", 0, 30), chat(3, "personal", 0, 20)};
        QTest::newRow("the latest activity first") << quiet << QList<qint64>{} << QList<qint64>{2, 3, 1};
        QTest::newRow("pins in their own order") << quiet << QList<qint64>{1, 3} << QList<qint64>{1, 3, 2};
        // Group 2 leads with one unread message although its minute 10 is the oldest. Channel 3
        // gains nothing from its 5 unread, so minute 30 stands before minute 20.
        QTest::newRow("an unread group before newer activity, a channel not")
            << QList<ChatPtr>{chat(1, "personal", 0, 30), chat(2, "group", 1, 10), chat(3, "channel", 5, 20)}
            << QList<qint64>{} << QList<qint64>{2, 1, 3};
        QTest::newRow("a pinned read chat before an unread one")
            << QList<ChatPtr>{chat(1, "group", 9, 30), chat(2, "group", 0, 10)} << QList<qint64>{2} << QList<qint64>{2, 1};
        QTest::newRow("the higher id at equal times") << QList<ChatPtr>{chat(1, "group", 0, 5), chat(2, "group", 0, 5)}
                                                      << QList<qint64>{} << QList<qint64>{2, 1};
        QTest::newRow("without a message the time of creation counts")
            << QList<ChatPtr>{chat(1, "group", 0, 5), chat(2, "group", 0, 9, false)} << QList<qint64>{} << QList<qint64>{2, 1};
    }
    void ordersByPinsUnreadActivityAndId()
    {
        QFETCH(QList<ChatPtr>, chats);
        QFETCH(QList<qint64>, pins);
        ChatTable table;
        table.setPins(pins);
        table.assign(chats);
        QTEST(ids(table), "order");
    }

    // Reading a chat takes away its reason to stand on top, but it must not jump away while it is
    // open. Chat 1 keeps its place through put() and assign(), and only setOpen(3) lets it fall to
    // the order by minutes: 30, 20, 10.
    void aChatThatIsReadStaysUntilAnotherOneIsOpen()
    {
        ChatTable table;
        table.assign({chat(1, "group", 2, 10), chat(2, "group", 0, 30), chat(3, "group", 0, 20)});
        table.setOpen(1);
        table.put(chat(1, "group", 0, 10));
        QCOMPARE(ids(table), (QList<qint64>{1, 2, 3}));
        table.assign({chat(1, "group", 0, 10), chat(2, "group", 0, 30), chat(3, "group", 0, 20)});
        QCOMPARE(ids(table), (QList<qint64>{1, 2, 3}));
        table.setOpen(3);
        QCOMPARE(ids(table), (QList<qint64>{2, 3, 1}));
        table.assign({chat(1, "group", 0, 10), chat(2, "group", 0, 30), chat(3, "group", 1, 20)});     // nobody saw that come
        // Chat 3 is the open one and rose because of its unread message. Being read now, it stays
        // first, although by its minute 20 it would stand behind chat 2.
        table.put(chat(3, "group", 0, 20));
        QCOMPARE(ids(table), (QList<qint64>{3, 2, 1}));
    }

    void singleChangesKeepOrderCountsAndIndexes()
    {
        // A fixed seed, so that a failing step can be repeated.
        QRandomGenerator random(7);
        ChatTable table;
        QMap<qint64, ChatPtr> expected;
        for (int step = 0; step < 3000; ++step) {
            const qint64 id = random.bounded(1, 40);
            if (random.bounded(10) == 0) {
                table.remove(id);
                expected.remove(id);
            } else {
                const char *types[] = {"personal", "group", "channel"};
                // The last argument becomes false for 0, so about one chat in five has no message
                // and is sorted by its creation.
                const ChatPtr changed = chat(id, types[random.bounded(3)], random.bounded(3), random.bounded(100), random.bounded(5));
                table.put(changed);
                expected.insert(id, changed);
            }
            // The first pin is an id from 1 to 39 that may be in the table, the second from 40 to
            // 49 and thus not among the chats, so pins without a chat are covered too.
            if (random.bounded(100) == 0)
                table.setPins({random.bounded(1, 40), random.bounded(40, 50)});
            // The copy takes over the pins, and assign() then replaces its chats. The expected
            // values come sorted by id, not in table order, so assign() has to sort them itself.
            ChatTable whole = table;
            whole.assign(expected.values());
            // Rows are shared pointers, so this asks for the very same objects and not just equal
            // ids.
            QCOMPARE(table.rows(), whole.rows());
            QCOMPARE(table.totalUnread(), whole.totalUnread());
            QCOMPARE(table.badgeUnread({3, 4}), whole.badgeUnread({3, 4}));
            // The lookup by last message must follow each replacement and removal.
            for (const ChatPtr &each : std::as_const(expected)) {
                if (each->lastMessage)
                    QCOMPARE(table.findByPreview(each->lastMessage->id), each);
            }
        }
    }

    void findsPersonalChatsByTheirPeople()
    {
        const auto with = [](qint64 id, const QString &type, QList<qint64> people, int minute) {
            Chat made = *chat(id, type, 0, minute);
            for (const qint64 person : people)
                made.members.append(User{.id = person});
            return std::make_shared<const Chat>(made);
        };
        ChatTable table;
        table.assign({with(1, "personal", {7, 8}, 1), with(2, "personal", {7, 8}, 2), with(3, "group", {7, 8}, 3),
                      with(4, "personal", {7}, 4), with(5, "personal", {7, 9}, 5)});
        const auto found = [&](qint64 person) {
            QList<qint64> ids;
            for (const ChatPtr &chat : table.personalChatsWith(person))
                ids.append(chat->id);
            return ids;
        };
        // Group 3 has the same people but is no personal chat. Of the other two, chat 2 comes
        // first with the later activity.
        QCOMPARE(found(8), (QList<qint64>{2, 1}));
        // Only chat 4 has person 7 as its single member.
        QCOMPARE(table.chatsWithOneself(7).size(), 1);
        // The same chat comes back with other people, so its old entry under person 8 has to go,
        // or the lookup would still find it.
        table.put(with(2, "personal", {7, 9}, 2));
        QCOMPARE(found(8), QList<qint64>{1});
        table.remove(1);
        QVERIFY(found(8).isEmpty());
    }
};

QTEST_GUILESS_MAIN(ChatTableTest)
#include "chat_table_test.moc"
