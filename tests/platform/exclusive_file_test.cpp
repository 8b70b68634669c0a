#include "platform/exclusive_file.h"

#include <QTemporaryDir>
#include <QTest>

class ExclusiveFileTest : public QObject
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

    void aFolderThatCantBeUsedIsAnError()
    {
        QTemporaryDir folder;
        QVERIFY(QFile(folder.filePath("file")).open(QIODevice::WriteOnly));
        ExclusiveFile file;
        QVERIFY(!file.take(folder.filePath("file/kolta.lock"), "1"));
        QVERIFY(!file.error().isEmpty());
    }
};

QTEST_GUILESS_MAIN(ExclusiveFileTest)
#include "exclusive_file_test.moc"
