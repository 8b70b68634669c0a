/*
 * Checks the tools for waiting: timers, clocks, time limits, work shared by several callers, and
 * turns that expire. With a ManualClock, seconds pass as soon as the test advances it; the slots
 * with a SystemClock run the real event loop and wait for results with the QTRY macros.
 */
#include "kit/manual_clock.h"
#include "kit/waiting.h"
#include "utils/single_flight.h"
#include "utils/timer.h"
#include "utils/turns.h"

#include <QFile>
#include <QTest>

using namespace std::chrono_literals;

class WaitingTest : public QObject
{
    Q_OBJECT
private slots:
    void timersRunInOrderAndMayStopThemselves()
    {
        ManualClock clock;
        QStringList runs;
        Timer once, often;
        often.startRepeating(400ms, [&] {
            runs << QString::number(clock.elapsed().count());
            // The fourth entry is "1200", as "once" came at 1000. The timer stops within its own
            // call, so nothing follows at 1600 although the clock goes on to 3000.
            if (runs.size() == 4)
                often.stop();
        });
        once.start(1s, [&] { runs << "once"; });
        clock.advance(3s);
        QCOMPARE(runs, (QStringList{"400", "800", "once", "1200"}));
        QVERIFY(!often.isActive());
    }

    // As the machine's uptime does.
    void timeGoesOnWhileTheMachineSleeps()
    {
        QFile uptime("/proc/uptime");
        QVERIFY(uptime.open(QFile::ReadOnly));
        const auto seconds = uptime.readAll().split(' ').first().toDouble();
        // The file gives seconds and the clock milliseconds; 5 seconds are left for the difference
        // between the two readings.
        QVERIFY(std::abs(double(SystemClock().elapsed().count()) / 1000 - seconds) < 5);
    }

    void whoStopsATimerThatIsOverStopsNoOther()
    {
        SystemClock clock;
        int calls = 0;
        const auto call = [&] { ++calls; };
        const Clock::TimerId over = clock.callAfter(0ms, call);
        QTRY_COMPARE(calls, 1);
        for (int i = 2; i < 300; ++i) {                     // Qt uses the numbers of its timers again after a while
            clock.callAfter(0ms, call);
            // The new timer may have got the number of the one that is over. Cancelling the old id
            // must not hit it, or calls would never reach i.
            clock.cancel(over);
            QCoreApplication::processEvents(QEventLoop::AllEvents, 10);
            QTRY_COMPARE(calls, i);
        }
    }

    void whatIsDueInMonthsIsNotDueNow()
    {
        SystemClock clock;
        bool isMonthsLater = false, isNow = false;
        // 2^32 ms are almost 50 days; cut to 32 bits they would be 0, and the call would come at
        // once.
        clock.callAfter(milliseconds(qint64(1) << 32), [&] { isMonthsLater = true; });
        clock.callAfter(0ms, [&] { isNow = true; });
        QTRY_VERIFY(isNow);
        QVERIFY(!isMonthsLater);
    }

    void aLimitStopsTheWaitingAlone()
    {
        ManualClock clock;
        bool isFinished = false;
        // The coroutine reads its captures from this lambda after each wait, so the lambda has to
        // outlive it.
        auto slow = [&]() -> QCoro::Task<int> {
            co_await sleepFor(5s);
            isFinished = true;
            co_return 7;
        };
        auto limited = withLimit(slow(), 2s);
        clock.advance(2s);
        // The caller gets the exception after 2 seconds, but the work is not cancelled: it
        // finishes at 5 seconds.
        QVERIFY_EXCEPTION_THROWN(resultOf(std::move(limited)), TimeLimitExceeded);
        QVERIFY(!isFinished);
        clock.advance(3s);
        QVERIFY(isFinished);
    }

    void oneRunServesAllWhoAskMeanwhile()
    {
        ManualClock clock;
        SingleFlight<int> flight;
        int runs = 0;
        auto work = [&]() -> QCoro::Task<int> {
            // Kept from before the wait, so the result tells which run it came from.
            const int run = ++runs;
            co_await sleepFor(1s);
            co_return run;
        };
        auto first = flight.run(work);
        auto second = flight.run(work);
        clock.advance(1s);
        QCOMPARE(resultOf(std::move(first)), 1);
        QCOMPARE(resultOf(std::move(second)), 1);
        // The shared run is over by now, so this one starts the work anew and gets 2.
        auto third = flight.run(work);
        clock.advance(1s);
        QCOMPARE(resultOf(std::move(third)), 2);
    }

    void aTurnEndsWithTheNextOneAndWithItsOwner()
    {
        auto turns = std::make_unique<Turns>();
        const Turn first = turns->next();
        QVERIFY(first.isCurrent());
        const Turn second = turns->next();
        QVERIFY(!first.isCurrent());
        QVERIFY(second.isCurrent());
        // A turn can be asked after its owner is gone, and then it is no longer current.
        turns.reset();
        QVERIFY(!second.isCurrent());
    }
};

QTEST_GUILESS_MAIN(WaitingTest)
#include "waiting_test.moc"
