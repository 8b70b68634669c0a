/*
 * Moves a row by hand and reads its offset and opacity at exact moments. Time comes from a
 * ManualClock alone, so a test can stand one millisecond before an end and then step over it. The
 * ChatOrder handed to each move tells the row whether to slide, wait or jump, and init() replaces
 * both, so nothing carries over from test to test.
 */
#include "kit/manual_clock.h"
#include "screens/home/list/chat_order.h"
#include "screens/home/list/row_slide.h"
#include "theme/motion.h"

#include <QTest>

using namespace std::chrono_literals;

namespace {
constexpr qreal pitch = 78.5;
}

// How rows travel to their new places, by the clock alone.
class RowSlideTest : public QObject
{
    Q_OBJECT

    ManualClock m_clock;
    // The clock is declared first, so it exists before the order and the row are built and
    // outlives them.
    ChatOrder m_order;
    RowSlide m_row;

    void move(int rowsUp, bool hasLengthChanged = false) { m_row.applyMove(rowsUp, pitch, m_order, hasLengthChanged); }
    // True as long as the row has still something to do, be it moving, fading or waiting.
    bool pass(milliseconds time)
    {
        m_clock.advance(time);
        return m_row.advance();
    }

private slots:
    void init()
    {
        m_clock.advance(2s);
        m_order = {};
        m_row = {};
    }

    void slidesFromItsOldPlace()
    {
        // 5 rows of 78.5 pixels are 392.5.
        move(5);
        QCOMPARE(m_row.offset(), 392.5);
        QVERIFY(pass(100ms));
        const qreal way = m_row.offset();
        QVERIFY(way > 0 && way < 392.5 / 2);                // most of the way comes first
        move(-1);                                           // goes on from where it is seen
        QCOMPARE(m_row.offset(), way - pitch);
        // The second move starts a full 400 ms of its own: at 399 the row is still under way, at
        // 400 it has arrived.
        QVERIFY(pass(399ms));
        QVERIFY(!pass(1ms));
        QCOMPARE(m_row.offset(), 0.0);
        QCOMPARE(m_row.opacity(), 1.0);
    }

    void appearsWhenTheWayIsLong()
    {
        move(8);                                            // 628 pixels
        // Where 5 rows were slid, 8 are too far: the row is at its new place at once and fades in
        // there within 400 ms.
        QCOMPARE(m_row.offset(), 0.0);
        QCOMPARE(m_row.opacity(), 0.0);
        QVERIFY(pass(200ms));
        QVERIFY(m_row.opacity() > 0.5 && m_row.opacity() < 1);
        QVERIFY(!pass(200ms));
        QCOMPARE(m_row.opacity(), 1.0);
    }

    void staysWhereItIsWhenTheWindowComesBack()
    {
        m_order.beQuiet(true);
        move(2);
        QVERIFY(pass(500ms));
        QCOMPARE(m_row.offset(), 2 * pitch);
        // Moves add up during the quiet: 2 rows and 1 row make 235.5 pixels. At 500 + 415 = 915 ms
        // the row still waits; the slide begins 1 ms later and takes 100 + 300 ms.
        move(1);
        QVERIFY(pass(415ms));                               // the quiet is over, all but a moment
        QCOMPARE(m_row.offset(), 3 * pitch);
        QVERIFY(pass(1ms));
        QVERIFY(pass(100ms));
        QVERIFY(m_row.offset() > 0 && m_row.offset() < 3 * pitch);
        QVERIFY(!pass(300ms));
    }

    void appearsThereWhenChatsCameOrWentMeanwhile()
    {
        m_order.beQuiet(true);
        // With another length the row doesn't wait for the quiet to end: it fades in from the
        // start and is done after 400 ms.
        move(2, true);
        QCOMPARE(m_row.offset(), 0.0);
        QCOMPARE(m_row.opacity(), 0.0);
        QVERIFY(!pass(400ms));
    }

    void jumpsWhileTheWindowIsGone()
    {
        move(2);
        m_order.beQuiet(false);
        // This move drops the slide already under way too. After 16 + 900 = 916 ms rows slide
        // again.
        move(2);
        QCOMPARE(m_row.offset(), 0.0);
        QVERIFY(!pass(16ms));
        pass(900ms);
        move(2);
        QCOMPARE(m_row.offset(), 2 * pitch);
    }

    void jumpsWhereTheDesktopAsksForStillness()
    {
        Motion::setStill(true);
        move(2);
        // Set back before the checks, since a failed check leaves the function and the setting
        // would stay for later tests.
        Motion::setStill(false);
        QCOMPARE(m_row.offset(), 0.0);
        QVERIFY(!pass(16ms));
    }

    void knowsWhoMovedJustNow()
    {
        m_order.publishOrder({1, 2, 3});
        QVERIFY(!m_order.justMovedBy(1));                   // there was no order before
        m_order.publishOrder({3, 1, 2});
        // Counted in rows upwards: 3 went from index 2 to 0, which is 2, and 1 from index 0 to 1,
        // which is -1.
        QCOMPARE(m_order.justMovedBy(3), 2);
        QCOMPARE(m_order.justMovedBy(1), -1);
        QVERIFY(!m_order.justMovedBy(4));
        m_clock.advance(150ms);
        m_order.publishOrder({3, 1, 2});                    // the same again is no change
        // A move counts for 150 ms. Had the same order renewed it, 3 would still count 1 ms later.
        QCOMPARE(m_order.justMovedBy(3), 2);
        m_clock.advance(1ms);
        QVERIFY(!m_order.justMovedBy(3));
        m_order.publishOrder({4, 3, 1, 2});                 // another length
        QVERIFY(!m_order.justMovedBy(3));
    }
};

// Nothing here needs a window, so an application without a GUI will do.
QTEST_GUILESS_MAIN(RowSlideTest)
#include "row_slide_test.moc"
