#include "platform/photos/folder_photo_library.h"

#include "kit/waiting.h"

#include <QProcess>
#include <QTemporaryDir>

class FolderPhotoLibraryTest : public QObject
{
    Q_OBJECT

private slots:
    // Reading it may take gigabytes, and the picker asks each time that it opens.
    void triesAnUnreadableFilmOnce()
    {
        const QTemporaryDir films, temporary;
        QFile film(films.filePath("film.mp4"));
        QVERIFY(film.open(QIODevice::ReadWrite) && film.write("no film") > 0 && film.flush());
        const QDateTime time = QFileInfo(film).lastModified();
        FolderPhotoLibrary library({films.path()}, temporary.path());
        const auto hasThumbnail = [&] { return QFileInfo(resultOf(library.thumbnail({film.fileName(), PhotoAsset::Video}))).size() > 0; };
        QVERIFY(!hasThumbnail());

        QCOMPARE(QProcess::execute("ffmpeg", {"-v", "error", "-y", "-f", "lavfi", "-i", "testsrc=size=64x48:duration=1", film.fileName()}), 0);
        QVERIFY(film.setFileTime(time, QFileDevice::FileModificationTime));
        QVERIFY(!hasThumbnail());
        QVERIFY(film.setFileTime(time.addSecs(1), QFileDevice::FileModificationTime));      // another film
        QVERIFY(hasThumbnail());
    }
};

QTEST_GUILESS_MAIN(FolderPhotoLibraryTest)
#include "folder_photo_library_test.moc"
