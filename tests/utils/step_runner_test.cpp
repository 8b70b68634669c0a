/*
 * Checks that steps run one after another, that a failing step is logged by name without keeping
 * the next from running, and that a limit ends the wait for a slow one. Time is a ManualClock that
 * the tests advance themselves, so the log can be examined between two moments.
 */
#include "utils/step_runner.h"

#include "kit/manual_clock.h"
#include "kit/waiting.h"

class StepRunnerTest : public QObject
{
Q_OBJECT

private:
    QStringList m_log;

    StepRunner runner()
    {
        // Both tests use the runner as a temporary, which is gone while the run still waits; the
        // run must not depend on it.
        return StepRunner([this](const QString &name, const QString &error) { m_log += name + " failed: " + error; });
    }

    QCoro::Task<> waitThenFail()
    {
        co_await sleepFor(milliseconds(10));
        throw std::runtime_error("refused");
    }

    QCoro::Task<> waitAndNote(int ms)
    {
        co_await sleepFor(milliseconds(ms));
        m_log += "waited " + QString::number(ms);
    }

private slots:
    void init() { m_log.clear(); }

    void failuresKeepNobody()
    {
        ManualClock clock;
        std::vector<Step> steps{
            {"first", [this] { return waitThenFail(); }},
            {"second", [] { throw std::runtime_error("at once"); }},
            {"third", [this] { return waitAndNote(5); }},
            {"fourth", [this] { m_log += "done"; }},
        };
        const auto run = runner().run(std::move(steps));
        QVERIFY(m_log.isEmpty());
        clock.advance(milliseconds(10));
        // The second step throws without waiting, so both failures appear at 10 ms. The third
        // starts at this moment and needs 5 ms more.
        QCOMPARE(m_log, QStringList({"first failed: refused", "second failed: at once"}));
        clock.advance(milliseconds(5));
        QCOMPARE(m_log.mid(2), QStringList({"waited 5", "done"}));
        QVERIFY(run.isReady());
    }

    void limit()
    {
        ManualClock clock;
        const auto run = runner().run(Step("slow", [this] { return waitAndNote(3000); }, milliseconds(2000)));
        clock.advance(milliseconds(2000));
        QCOMPARE(m_log, QStringList("slow failed: time limit exceeded"));
        QVERIFY(run.isReady());
        clock.advance(milliseconds(1000));          // the step itself goes on
        QCOMPARE(m_log.last(), "waited 3000");
    }
};

QTEST_GUILESS_MAIN(StepRunnerTest)
#include "step_runner_test.moc"
