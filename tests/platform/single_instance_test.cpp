#include "kit/full_disk.h"
#include "kit/manual_clock.h"
#include "platform/exclusive_file.h"
#include "platform/single_instance.h"

#include <QTemporaryDir>
#include <QTest>

#include <future>

using namespace std::chrono_literals;

class SingleInstanceTest : public QObject
{
    Q_OBJECT

    static QByteArray contentOf(const QString &path)
    {
        QFile file(path);
        return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray("unreadable");
    }

private slots:
    void oneHolderAtATime()
    {
        QTemporaryDir folder;
        const QString path = folder.filePath("new/kolta.lock");
        {
            ExclusiveFile first, second;
            QVERIFY(first.take(path, "12345"));
            QVERIFY(!second.take(path, "6"));
            QVERIFY(!second.error().isEmpty());
            QCOMPARE(contentOf(path), "12345");
        }
        ExclusiveFile third;
        QVERIFY(third.take(path, "78"));                   // what a process left behind does not matter
        QCOMPARE(contentOf(path), "78");
    }

    // Else the program would take itself for a second one, and end without a word.
    void aFullDiskKeepsNobodyOut()
    {
        QTemporaryDir folder;
        const QString path = folder.filePath("kolta.lock");
        ExclusiveFile first, second;
        {
            const FullDisk disk;
            QVERIFY(first.take(path, "12345"));
        }
        QVERIFY(!second.take(path, "6"));
    }

    void aFolderThatCantBeUsedIsAnError()
    {
        QTemporaryDir folder;
        QVERIFY(QFile(folder.filePath("file")).open(QIODevice::WriteOnly));
        ExclusiveFile file;
        QVERIFY(!file.take(folder.filePath("file/kolta.lock"), "1"));
        QVERIFY(!file.error().isEmpty());
    }

    void init()
    {
        qunsetenv("LOCALAPPDATA");
    }

    void aSecondStartWakesTheFirst()
    {
        ManualClock clock;
        QTemporaryDir home;
        int shown = 0;
        SingleInstance first(home.path()), second(home.path());
        QVERIFY(first.begin());
        first.watch([&] { ++shown; });
        clock.advance(2s);
        QCOMPARE(shown, 0);
        QVERIFY(!second.begin());
        clock.advance(700ms);
        QCOMPARE(shown, 1);
        clock.advance(2s);
        QCOMPARE(shown, 1);
        QVERIFY(!QFile::exists(home.filePath("kolta_messenger.show")));
    }

    void aStartWaitsForTheEndOfTheOneBefore()
    {
        QTemporaryDir home;
        auto first = std::make_unique<SingleInstance>(home.path());
        SingleInstance second(home.path());
        QVERIFY(first->begin());
        first->leave();
        auto start = std::async(std::launch::async, [&second] { return second.begin(); });
        QVERIFY(start.wait_for(200ms) == std::future_status::timeout);
        QCOMPARE(SingleInstance(home.path()).begin(100ms), SingleInstance::Early);
        first.reset();
        QVERIFY(start.get());
        QVERIFY(!QFile::exists(home.filePath("kolta_messenger.show")));
    }

    // It may be the administrator's, who has run the program here.
    void aStartDoesNotWaitForALockThatCantBeOpened()
    {
        QTemporaryDir home;
        QVERIFY(QFile(home.filePath("kolta_messenger.lock")).open(QIODevice::WriteOnly));
        rlimit usual;
        getrlimit(RLIMIT_NOFILE, &usual);
        const rlimit none{0, usual.rlim_max};
        setrlimit(RLIMIT_NOFILE, &none);
        SingleInstance instance(home.path());
        auto start = std::async(std::launch::async, [&instance] { return instance.begin(); });
        const bool isOver = start.wait_for(2s) == std::future_status::ready;
        setrlimit(RLIMIT_NOFILE, &usual);
        QVERIFY(isOver);
        QVERIFY(!start.get());
    }

    void theEnvironmentNamesTheFolder()
    {
        QTemporaryDir home, temp, local;
        qputenv("TEMP", temp.path().toUtf8());              // all users of a machine may share it
        SingleInstance first(home.path());
        QVERIFY(first.begin());
        QVERIFY(QFile::exists(home.filePath("kolta_messenger.lock")));
        qputenv("LOCALAPPDATA", local.filePath("new").toUtf8());
        SingleInstance second(home.path());
        QVERIFY(second.begin());
        QVERIFY(QFile::exists(local.filePath("new/kolta_messenger.lock")));
    }
};

QTEST_GUILESS_MAIN(SingleInstanceTest)
#include "single_instance_test.moc"
