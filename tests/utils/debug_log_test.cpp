/*
 * Checks the log kept in memory: how lines are formatted, folded, filtered, dropped by number and
 * age, and exported. Most slots use a DebugLogService of their own and set the time with
 * ManualClock, so limits can be tested to the millisecond. The last slot reads the shared instance
 * instead, because that is where inBackground reports errors.
 */
#include "kit/manual_clock.h"
#include "kit/waiting.h"
#include "utils/background.h"
#include "utils/debug_log_service.h"
#include "utils/waiting.h"

#include <QFile>
#include <QTemporaryDir>
#include <QTest>

using namespace std::chrono_literals;

class DebugLogTest : public QObject
{
    Q_OBJECT

    static QStringList texts(const DebugLogService &log)
    {
        QStringList texts;
        for (const auto &entry : log.entries())
            texts << entry.text;
        return texts;
    }

    template<typename Error>
    static QCoro::Task<> failing(Error error)
    {
        throw error;
        // Never reached, but it makes this function a coroutine. Without it the error would be
        // thrown at the caller before there is a task to carry it.
        co_return;
    }

private slots:
    void aLineShowsTimeTagAndText()
    {
        ManualClock clock(QDateTime(QDate(2026, 1, 15), QTime(9, 5, 3, 42)));
        DebugLogService log;
        log.log(LogCategory::ws, "connected");
        log.log(LogCategory::general, "started");
        // Tags are padded to seven characters, the length of GENERAL, so that the texts line up.
        QCOMPARE(log.entries()[0].formatted(), "09:05:03.042 [WS     ] connected");
        QCOMPARE(log.entries()[1].formatted(), "09:05:03.042 [GENERAL] started");
    }

    void repeatsFoldForTwoSecondsFromTheFirst()
    {
        ManualClock clock;
        DebugLogService log;
        const auto start = clock.now();
        log.log(LogCategory::api, "retry");
        clock.advance(1s);
        // Category and error flag differ, yet the line still folds: the text alone decides. The
        // entry keeps the time and the flag of its first line.
        log.log(LogCategory::error, "retry", true);
        clock.advance(999ms);
        log.log(LogCategory::api, "retry");
        QCOMPARE(texts(log), QStringList{"retry ×3"});
        QCOMPARE(log.entries()[0].time, start);
        QVERIFY(!log.entries()[0].isError);
        // Now exactly two seconds after the first line, so a new entry begins. The last repeat was
        // only 1 ms ago: repeats don't extend the time.
        clock.advance(1ms);
        log.log(LogCategory::api, "retry");
        QCOMPARE(texts(log), (QStringList{"retry ×3", "retry"}));
        // Clearing must also forget the last line, or the same text at the same moment would be
        // counted as a repeat.
        log.clear();
        log.log(LogCategory::api, "retry");
        QCOMPARE(texts(log), QStringList{"retry"});
    }

    void noiseIsLeftOut()
    {
        ManualClock clock;
        DebugLogService log;
        // The first three are noise. A failed HTTPS check is kept, and so is the last text,
        // because upper and lower case matter.
        for (const QString text : {"🔔 Badge update failed: x", "WS state changed (poll): connected=true",
                                   "Plain HTTPS OK (12 ms)", "Plain HTTPS failed: x", "ws state changed"})
            log.log(LogCategory::general, text);
        QCOMPARE(texts(log), (QStringList{"Plain HTTPS failed: x", "ws state changed"}));
    }

    void oldLinesLeaveWithTheNextOne()
    {
        ManualClock clock;
        DebugLogService log;
        // Writes 5001 lines, one more than the log holds, so "0" drops out and "1" becomes the
        // first.
        for (int line = 0; line <= 5000; ++line)
            log.log(LogCategory::general, QString::number(line));
        QCOMPARE(log.count(), 5000);
        QCOMPARE(log.entries().first().text, "1");
        // Lines exactly an hour old still stay; the count is unchanged because the new line pushes
        // out the oldest one.
        clock.advance(1h);
        log.log(LogCategory::general, "an hour later");
        QCOMPARE(log.count(), 5000);
        // The old lines are now past the hour, but time alone removes nothing: they go when the
        // next line is logged.
        clock.advance(1ms);
        QCOMPARE(log.count(), 5000);
        log.log(LogCategory::general, "later still");
        QCOMPARE(texts(log), (QStringList{"an hour later", "later still"}));
    }

    void theExportHoldsEveryLine()
    {
        ManualClock clock(QDateTime(QDate(2026, 12, 14), QTime(9, 7)));
        QTemporaryDir folder;
        DebugLogService log;
        log.temporaryFolder = folder.path();
        QString shared;
        // Stands in for the system's sharing and returns a finished task, so that exportAndShare
        // can run to its end.
        log.share = [&](QString path, QString text) {
            shared = path + " " + text;
            Deferred<> done;
            done.resolve();
            return done.task();
        };
        log.log(LogCategory::auth, "вход");
        resultOf(log.exportAndShare());
        const QString path = folder.filePath("kolta_log_20261214_0907.txt");
        QCOMPARE(shared, path + " KOLTA Debug Log");
        QFile file(path);
        QVERIFY(file.open(QIODevice::ReadOnly));
        QCOMPARE(QString::fromUtf8(file.readAll()),
                 "KOLTA Debug Log\nExported: 2026-12-14 09:07:00.000\nEntries: 1\n" + QString(60, '=')
                     + "\n\n09:07:00.000 [AUTH   ] вход\n");
    }

    void errorsThatNobodyWaitsForEndHere()
    {
        // This log belongs to the whole process, so it is emptied before anything is counted.
        DebugLogService &log = DebugLogService::instance();
        log.clear();
        inBackground(failing(TimeLimitExceeded()));         // the network's fault: not logged
        inBackground(failing(std::runtime_error(std::string(1000, 'x'))));
        // Neither task ever suspends, so the result can be read at once. The long message is cut
        // to 400 characters: 7 for "async: " and 393 of the text.
        QCOMPARE(texts(log), QStringList{"async: " + QString(393, 'x')});
        QVERIFY(log.entries()[0].isError);
    }
};

QTEST_GUILESS_MAIN(DebugLogTest)
#include "debug_log_test.moc"
