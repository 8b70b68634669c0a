#include "providers/chat/list/unread_messages.h"

#include <QTest>

// Counting along between two answers of the service. Message ids rise, and so do the numbers of requests.
class UnreadMessagesTest : public QObject
{
    Q_OBJECT
    static constexpr qint64 chat = 1;
    UnreadMessages m_unread;

private slots:
    void init()
    {
        m_unread.forget();
        QVERIFY(m_unread.take(chat, {.unread = 3, .upTo = 10, .asked = 1}));
    }

    void countsEachMessageOnce()
    {
        QVERIFY(m_unread.add(chat, 11, 1));
        QVERIFY(!m_unread.add(chat, 11, 1));                // a push and the socket
        QVERIFY(!m_unread.add(chat, 10, 1));                // the answer has counted it
        QCOMPARE(m_unread.count(chat), 4);
    }

    void tellsOnceOfWhatAnAnswerKnewFirst()
    {
        QVERIFY(m_unread.take(chat, {.unread = 5, .upTo = 12, .asked = 2}));
        QVERIFY(m_unread.isNews(chat, 12));
        QVERIFY(!m_unread.isNews(chat, 11));                // it may have been read elsewhere
        m_unread.add(chat, 12, 2);
        QVERIFY(!m_unread.isNews(chat, 12));
        m_unread.add(chat, 13, 2);
        QVERIFY(m_unread.take(chat, {.unread = 6, .upTo = 13, .asked = 3}));
        QVERIFY(!m_unread.isNews(chat, 13));
        QVERIFY(m_unread.take(chat, {.unread = 7, .upTo = 14, .asked = 4}));
        m_unread.read(chat, 14, 4);
        QVERIFY(!m_unread.isNews(chat, 14));
    }

    void anAnswerKnowsWhatCameBeforeItsRequest()
    {
        m_unread.add(chat, 11, 1);
        m_unread.add(chat, 12, 2);
        QVERIFY(m_unread.take(chat, {.unread = 0, .upTo = 10, .asked = 2}));        // 11 was deleted during a break
        QCOMPARE(m_unread.count(chat), 1);
        QVERIFY(m_unread.take(chat, {.unread = 3, .upTo = 10, .asked = 1}));        // it was overtaken
        QCOMPARE(m_unread.count(chat), 1);
    }

    void aReadMarkClearsWhatItCovers()
    {
        m_unread.add(chat, 11, 1);
        m_unread.add(chat, 12, 1);
        QVERIFY(m_unread.read(chat, 11, 1));
        QCOMPARE(m_unread.count(chat), 1);
        QVERIFY(!m_unread.add(chat, 11, 1));
    }

    void onlyTheServiceKnowsWhichItCounted()
    {
        QVERIFY(!m_unread.read(chat, 9, 1));
        QVERIFY(!m_unread.take(chat, {.unread = 3, .upTo = 10, .asked = 1}));       // asked for before that
        QVERIFY(m_unread.take(chat, {.unread = 1, .upTo = 10, .asked = 2}));
        QVERIFY(!m_unread.remove(chat, 10, 2));
        QVERIFY(m_unread.take(chat, {.unread = 0, .upTo = 9, .asked = 3}));
        QCOMPARE(m_unread.count(chat), 0);
    }

    void theServiceMayCountWhatWasReadHereAlone()
    {
        m_unread.read(chat, 11, 1);
        QVERIFY(m_unread.take(chat, {.unread = 4, .upTo = 12, .asked = 2}));
        QVERIFY(!m_unread.remove(chat, 11, 2));             // it is deleted: is it one of the four?
    }

    void whatWasReadHereStaysRead()
    {
        QVERIFY(m_unread.take(chat, {.unread = 3, .upTo = 10, .asked = 2, .readUpTo = 10}));
        QCOMPARE(m_unread.count(chat), 0);
        QVERIFY(m_unread.take(chat, {.unread = 4, .upTo = 11, .asked = 3, .readUpTo = 10}));
        QCOMPARE(m_unread.count(chat), 4);
    }
};

QTEST_GUILESS_MAIN(UnreadMessagesTest)
#include "unread_messages_test.moc"
