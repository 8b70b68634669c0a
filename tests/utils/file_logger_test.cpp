/*
 * Checks when FileLogger writes to disk and what happens to a large or unwritable file. Lines
 * gather in memory and are written together once there are ten. Starting the logger adds three
 * lines of its own, which is why the loops here number theirs from 4.
 */
#include "kit/manual_clock.h"
#include "utils/file_logger.h"

#include <QDir>
#include <QFile>
#include <QTemporaryDir>
#include <QTest>

class FileLoggerTest : public QObject
{
    Q_OBJECT

    static QStringList linesOf(const QString &path)
    {
        QFile file(path);
        // A file that can't be opened gives an empty list. Otherwise the newline at the end adds
        // an empty last element, so ten lines give eleven.
        return file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.readAll()).split('\n') : QStringList();
    }

private slots:
    void theTenthLineWritesAll()
    {
        ManualClock clock;
        QTemporaryDir folder;
        const QString path = folder.filePath("support/kolta_debug.log");
        FileLogger log;
        // Logged before init, so it leaves no trace: the file begins with the start line.
        log.log("too early");
        log.init(folder.filePath("support"));
        // A second init must neither add start lines nor write early; otherwise the counts below
        // would shift.
        log.init(folder.filePath("support"));
        for (int line = 4; line < 10; ++line)
            log.log("line " + QString::number(line));
        QVERIFY(!QFile::exists(path));
        log.log("line 10");
        const auto lines = linesOf(path);
        QCOMPARE(lines.size(), 11);
        QCOMPARE(lines.first(), "[2026-01-15T12:00:00.000] === KOLTA started ===");
        QCOMPARE(lines[9], "[2026-01-15T12:00:00.000] line 10");
    }

    void aLargeFileMovesAway_data()
    {
        QTest::addColumn<int>("size");
        QTest::addColumn<bool>("isMoved");
        // The limit is 2 * 1024 * 1024 bytes, and a file of exactly that size stays.
        QTest::newRow("at the limit") << 2097152 << false;
        QTest::newRow("above it") << 2097153 << true;
    }

    void aLargeFileMovesAway()
    {
        QFETCH(int, size);
        QFETCH(bool, isMoved);
        QTemporaryDir folder;
        // Both files exist beforehand, so the move has to replace an older copy. That copy is one
        // byte long, which shows by its size whether it was replaced.
        for (const char *name : {"kolta_debug.log", "kolta_debug_old.log"}) {
            QFile file(folder.filePath(name));
            QVERIFY(file.open(QIODevice::WriteOnly));
            file.write("x");
            if (name == QString("kolta_debug.log"))
                file.resize(size);
        }
        FileLogger log;
        log.init(folder.path());
        QCOMPARE(QFile::exists(folder.filePath("kolta_debug.log")), !isMoved);
        QCOMPARE(QFile(folder.filePath("kolta_debug_old.log")).size(), isMoved ? size : 1);
    }

    void linesWaitForAFolderThatCanBeWritten()
    {
        QTemporaryDir folder;
        // A folder with the log's name makes opening the file fail.
        QVERIFY(QDir(folder.path()).mkdir("kolta_debug.log"));
        FileLogger log;
        log.init(folder.path());
        // With the three start lines these seven make ten, so a write is tried and fails. The
        // lines must be kept.
        for (int line = 4; line <= 10; ++line)
            log.log("line");
        QVERIFY(QDir(folder.path()).rmdir("kolta_debug.log"));
        log.log("last");
        // The next line tries again at once: 3 + 7 + 1 = 11 lines, and the empty element after the
        // last newline.
        QCOMPARE(linesOf(folder.filePath("kolta_debug.log")).size(), 12);
    }
};

QTEST_GUILESS_MAIN(FileLoggerTest)
#include "file_logger_test.moc"
