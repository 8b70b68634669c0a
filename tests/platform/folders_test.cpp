#include "kit/full_disk.h"
#include "kit/scripted_machine.h"
#include "kit/waiting.h"
#include "platform/shader_cache.h"
#include "utils/clock.h"

#include <QProcess>
#include <QTest>

class FoldersTest : public QObject
{
    Q_OBJECT
private slots:
    void foldersArePrivateAndOldTemporaryFilesGo()
    {
        const ScriptedMachine scripted;
        const Folders &folders = scripted.machine.folders;
        for (const QString &folder : {folders.support, folders.documents, folders.cache, folders.temporary}) {
            QVERIFY(QFileInfo(folder).isDir());
            QVERIFY(!QFileInfo(folder).permission(QFile::ReadGroup) && !QFileInfo(folder).permission(QFile::ReadOther));
        }
        for (const int days : {6, 8}) {
            QFile file(folders.temporary + "/" + QString::number(days));
            QVERIFY(file.open(QIODevice::WriteOnly));
            file.setFileTime(Clock::current().now().addDays(-days), QFileDevice::FileModificationTime);
        }
        folders.prepare();
        QVERIFY(QFile::exists(folders.temporary + "/6"));
        QVERIFY(!QFile::exists(folders.temporary + "/8"));
    }

    // There the graphics driver would take the program with it.
    void aFullDiskGetsNoShaders()
    {
        const QTemporaryDir home;
        keepShadersOnlyWithRoom(home.path());
        QVERIFY(!qEnvironmentVariableIsSet("MESA_SHADER_CACHE_DISABLE"));
        keepShadersOnlyWithRoom("/proc");                   // has no room for anything
        QCOMPARE(qgetenv("MESA_SHADER_CACHE_DISABLE"), "true");
        qunsetenv("MESA_SHADER_CACHE_DISABLE");
    }

    void everyHomeHasItsOwnSecrets()
    {
        const ScriptedMachine one, other;
        QVERIFY(one.machine.folders.keyringName() != other.machine.folders.keyringName());
        const QString home = QDir::homePath();
        QCOMPARE(Folders::below(home + "/.local/share", home + "/.cache").keyringName(), "Kolta");
    }

    // Desktops name the home for pictures and for films alike when neither has a folder.
    void aPictureInTwoFoldersIsOne()
    {
        const QTemporaryDir home;
        QVERIFY(QDir(home.path()).mkpath("films"));
        for (const char *name : {"photo.png", "films/film.mp4"}) {
            QFile file(home.filePath(name));
            QVERIFY(file.open(QIODevice::WriteOnly));
        }
        FolderPhotoLibrary library({home.path(), home.path(), home.filePath("films")}, home.path());
        const QList<PhotoAlbum> albums = resultOf(library.albums());
        QCOMPARE(albums.size(), 3);
        QCOMPARE(resultOf(library.count(albums.first())), 2);
    }

    void halfAPictureOfAFilmIsNone()
    {
        const QTemporaryDir home;
        const PhotoAsset film{.id = home.filePath("film.mp4"), .type = PhotoAsset::Video};
        QCOMPARE(QProcess::execute("ffmpeg", {"-v", "error", "-f", "lavfi", "-i", "testsrc2=duration=0.1", film.id}), 0);
        FolderPhotoLibrary library({home.path()}, home.path());
        {
            const FullDisk disk(1000);
            QVERIFY(resultOf(library.thumbnail(film)).isNull());
        }
        QVERIFY(QFileInfo(resultOf(library.thumbnail(film))).size() > 1000);
    }
};

QTEST_GUILESS_MAIN(FoldersTest)
#include "folders_test.moc"
