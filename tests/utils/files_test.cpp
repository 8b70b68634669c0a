/*
 * Checks hashing of files, which gives a SHA-256 sum and a size, and unpacking of gzip data. The
 * files live in a temporary folder shared by the slots, so each slot uses names of its own.
 * Hashing reports trouble with an empty optional, gunzip with an exception.
 */
#include "utils/file_hasher.h"
#include "utils/gunzip.h"

#include "kit/waiting.h"

#include <QTemporaryDir>

class FilesTest : public QObject
{
Q_OBJECT

private:
    QTemporaryDir m_folder;

    QString write(const QString &name, const QByteArray &content)
    {
        QFile file(m_folder.filePath(name));
        if (!file.open(QIODevice::WriteOnly) || file.write(content) != content.size())
            qFatal("can't write a test file");
        return file.fileName();
    }

private slots:
    void hash()
    {
        FileHasher hasher;
        const QString path = write("a.txt", "abc");
        const HashResult abc{"ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad", 3};
        QCOMPARE(resultOf(hasher.computeHash(path)), std::optional(abc));
        QCOMPARE(resultOf(hasher.computeHash(path)), std::optional(abc));
        // The same path and hasher with new content: the answer must follow the file and not
        // repeat the earlier one.
        write("a.txt", "other");
        QCOMPARE(resultOf(hasher.computeHash(path))->size, 5);
        // An empty file is still a file and has a result, unlike a missing one.
        QCOMPARE(resultOf(hasher.computeHash(write("empty", "")))->size, 0);
    }

    void hashOfNothing()
    {
        FileHasher hasher;
        const QString path = m_folder.filePath("later.txt");
        QVERIFY(!resultOf(hasher.computeHash(path)));
        QVERIFY(!resultOf(hasher.computeHash(m_folder.path())));
        // The failed attempt on this path must not be remembered once the file is there.
        write("later.txt", "abc");
        QVERIFY(resultOf(hasher.computeHash(path)));
    }

    void unpack()
    {
        // printf abc | gzip -n
        const QByteArray abc = QByteArray::fromHex("1f8b08000000000000034b4c4a0600c241243503000000");
        QCOMPARE(gunzip(abc), "abc");
        // Gzip data may consist of several members in a row; their contents are joined.
        QCOMPARE(gunzip(abc + abc), "abcabc");
        // Nothing at all, no gzip, a length field short of its last byte, data that ends right
        // after the header, and a stray byte behind a complete member.
        for (const QByteArray &damaged : {QByteArray(), QByteArray("{}"), abc.chopped(1), abc.left(12), abc + "x"})
            QVERIFY_EXCEPTION_THROWN(gunzip(damaged), std::runtime_error);
    }
};

QTEST_GUILESS_MAIN(FilesTest)
#include "files_test.moc"
