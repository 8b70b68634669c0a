#include "kit/manual_clock.h"
#include "kit/turned_film.h"
#include "kit/waiting.h"
#include "services/media/desktop_media_tools.h"
#include "services/media/photo_frame_crop.h"

#include <QImageReader>
#include <QImageWriter>
#include <QPainter>
#include <QProcess>
#include <QScopeGuard>
#include <QStandardPaths>
#include <QTemporaryDir>

class DesktopMediaToolsTest : public QObject
{
    Q_OBJECT

    ManualClock m_clock;                                    // a busy machine gets all the time it needs
    QTemporaryDir m_home;
    Folders m_folders = Folders::below(m_home.path(), m_home.path());
    std::unique_ptr<DesktopMediaTools> m_tools;

    QString picture(const QString &name, QSize size, QImageIOHandler::Transformations turn = {})
    {
        QImage image(size, QImage::Format_ARGB32);
        image.fill(name.endsWith("png") ? Qt::transparent : Qt::white);
        QPainter(&image).fillRect(0, 0, size.width() / 2, size.height(), Qt::red);
        QImageWriter writer(m_home.filePath(name));
        writer.setTransformation(turn);
        return writer.write(image) ? writer.fileName() : QString();
    }
    // Noise, so that it has some weight.
    QString video(const QString &name, const QString &size, int seconds, const QStringList &more = {})
    {
        const QString path = m_home.filePath(name);
        const QStringList source{"-y", "-f", "lavfi", "-i", QString("testsrc2=size=%1:rate=8,noise=alls=40").arg(size), "-t",
                                 QString::number(seconds), "-c:v", "libx264", "-preset", "ultrafast", "-qp", "20"};
        return QProcess::execute("ffmpeg", QStringList{"-loglevel", "error"} + source + more + QStringList{path}) == 0 ? path : QString();
    }

private slots:
    void initTestCase()
    {
        m_folders.prepare();
        m_tools = std::make_unique<DesktopMediaTools>(m_folders);
    }

    void makesPicturesSmaller_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<QSize>("size");
        QTest::addColumn<QSize>("smaller");
        QTest::newRow("wide") << "wide.jpg" << QSize(4000, 3000) << QSize(1920, 1440);
        QTest::newRow("tall") << "tall.jpg" << QSize(3000, 4000) << QSize(1440, 1920);
        QTest::newRow("just too wide") << "strip.bmp" << QSize(1921, 100) << QSize(1920, 100);
        QTest::newRow("too many pixels to hold at once") << "huge.jpg" << QSize(9000, 7600) << QSize(1920, 1621);
        QTest::newRow("tiny") << "tiny.png" << QSize(1, 1) << QSize(1, 1);
        QTest::newRow("small already") << "small.png" << QSize(1920, 1080) << QSize(1920, 1080);
    }
    void makesPicturesSmaller()
    {
        QFETCH(QString, name);
        QFETCH(QSize, size);
        QImageReader copy(resultOf(m_tools->compressImage(picture(name, size))));
        QCOMPARE(copy.format(), "jpeg");
        QTEST(copy.size(), "smaller");
        const QImage image = copy.read();
        QVERIFY(size.width() == 1 || image.pixelColor(5, 5).red() > 240);
        QCOMPARE(image.pixelColor(std::max(0, image.width() - 5), 0), QColor(Qt::white));       // not black where it was transparent
    }

    void keepsTheColoursOfAPalette()
    {
        QImage scan(4000, 3000, QImage::Format_Mono);
        scan.setColorTable({qRgb(250, 150, 20), qRgb(0, 0, 80)});
        scan.fill(0);
        QVERIFY(scan.save(m_home.filePath("scan.png")));
        const QColor seen = QImage(resultOf(m_tools->compressImage(m_home.filePath("scan.png")))).pixelColor(901, 700);
        QVERIFY2(qAbs(seen.red() - 250) < 5 && qAbs(seen.green() - 150) < 5 && qAbs(seen.blue() - 20) < 5, qPrintable(seen.name()));
    }

    // They may be packed, and gigabytes.
    void readsNoTextsInPictures()
    {
        QImage image(20, 10, QImage::Format_RGB32);
        image.fill(Qt::red);
        image.setText("Comment", "text");
        const QString path = m_home.filePath("described.png");
        QVERIFY(image.save(path));
        const QString crop = resultOf(cropPhotoToAspect(path, 1));
        QCOMPARE(QImageReader(crop).size(), QSize(10, 10));
        for (const QString &copy : {crop, resultOf(m_tools->compressImage(path)), resultOf(m_tools->normalizeExif(path))})
            QVERIFY(QImage(copy).textKeys().isEmpty());
    }

    void turnsPicturesUpright()
    {
        const QString photo = picture("photo.jpg", {300, 200}, QImageIOHandler::TransformationRotate90);
        QImageReader copy(resultOf(m_tools->normalizeExif(photo)));
        QCOMPARE(copy.size(), QSize(200, 300));
        QCOMPARE(copy.transformation(), QImageIOHandler::TransformationNone);
        QCOMPARE(QImageReader(resultOf(m_tools->normalizeExif(picture("shot.PNG", {30, 20})))).format(), "png");

        QFile broken(m_home.filePath("broken.jpg"));
        QVERIFY(broken.open(QIODevice::WriteOnly));
        broken.write("no picture");
        broken.close();
        QVERIFY(resultOf(m_tools->normalizeExif(broken.fileName())).isNull());
        QVERIFY(resultOf(m_tools->compressImage(broken.fileName())).isNull());
    }

    // A system without a plug-in for these photos reads none.
    void tellsWhyAPhotoOfATelephoneCantBeRead()
    {
        QFile photo(m_home.filePath("photo.heic"));
        QVERIFY(photo.open(QIODevice::WriteOnly));
        photo.write(QByteArray("\0\0\0\x18" "ftypheic\0\0\0\0mif1heic", 24));
        photo.close();
        QTest::ignoreMessage(QtWarningMsg, QRegularExpression("HEIC → JPEG conversion error: ."));
        QVERIFY(resultOf(m_tools->compressImage(photo.fileName())).isNull());
    }

    void leavesMovingPictures()
    {
        const QString path = m_home.filePath("moving.gif");
        QCOMPARE(QProcess::execute("ffmpeg", {"-loglevel", "error", "-f", "lavfi", "-i", "testsrc2=size=32x32:rate=4", "-t", "1", path}), 0);
        QVERIFY(resultOf(m_tools->compressImage(path)).isNull());
        QVERIFY(resultOf(m_tools->normalizeExif(path)).isNull());
    }

    void makesVideosSmaller()
    {
        const QString path = video("a: 100%.mov", "1080x1920", 1);
        QVERIFY(QFileInfo(path).size() > 1 << 20);
        double progress = 0;
        const QString copy = resultOf(m_tools->compressVideo(path, false, [&](double fraction) { progress = fraction; }));
        QVERIFY(copy != path);
        QVERIFY(QFileInfo(copy).size() < QFileInfo(path).size());
        QVERIFY(progress > 0.5);
        const QSize size = resultOf(m_tools->probeDisplaySize(copy)).value();
        QCOMPARE(size, QSize(720, 1280));
        QCOMPARE(resultOf(m_tools->compressVideo(path, true, {})), path);           // a round one of this size is fine
    }

    void keepsAFilmUprightAndItsSound()
    {
        const QString silent = turnedFilm(video("level.mp4", "1280x720", 1)), turned = m_home.filePath("turned.mp4");
        QCOMPARE(QProcess::execute("ffmpeg", {"-loglevel", "error", "-i", silent, "-f", "lavfi", "-i", "sine", "-shortest", "-c:v", "copy", turned}), 0);
        QCOMPARE(resultOf(m_tools->probeDisplaySize(turned)), QSize(720, 1280));
        const QString copy = resultOf(m_tools->compressVideo(turned, false, {}));
        QVERIFY(copy != turned);
        QCOMPARE(resultOf(m_tools->probeDisplaySize(copy)), QSize(720, 1280));
        QProcess probe;
        probe.start("ffprobe", {"-loglevel", "error", "-show_entries", "stream=codec_type", "-of", "csv=p=0", copy});
        QVERIFY(probe.waitForFinished());
        QCOMPARE(probe.readAllStandardOutput().split('\n').first(2), (QByteArrayList{"video", "audio"}));
    }

    void leavesVideosThatItCantImprove()
    {
        const QString small = video("small.mp4", "320x240", 1);
        const QString slide = video("still.mp4", "64x64", 9, {"-qp", "51", "-r", "1", "-movflags", "+faststart"});
        QVERIFY(QFileInfo::exists(resultOf(m_tools->compressVideo(slide, false, {}))));
        QFile(slide).resize(QFileInfo(slide).size() * 2 / 3);
        QVERIFY(QString(failureOf<DamagedVideo>(m_tools->compressVideo(slide, false, {})).what())
                    .startsWith("Видео повреждено или не докачано ("));
        QVERIFY(QFileInfo::exists(resultOf(m_tools->extractThumbnail(small, false))));

        QFile list(m_home.filePath("list.mp4"));                                    // would have others read in
        QVERIFY(list.open(QIODevice::WriteOnly));
        list.write("#EXTM3U\n#EXTINF:1,\n" + small.toUtf8() + "\n#EXT-X-ENDLIST\n");
        list.close();
        QVERIFY(resultOf(m_tools->extractThumbnail(list.fileName(), false)).isNull());
        QVERIFY(!resultOf(m_tools->probeDisplaySize(list.fileName())));
    }

    // It isn't worth making smaller.
    void tellsNobodyWhereAFilmWasTaken_data()
    {
        QTest::addColumn<QString>("name");
        for (const char *name : {"place.mp4", "place.MOV", "place.mkv"})
            QTest::newRow(name) << QString(name);
    }
    void tellsNobodyWhereAFilmWasTaken()
    {
        QFETCH(QString, name);
        const QString plain = turnedFilm(video("plain.mp4", "320x240", 1)), film = m_home.filePath(name);
        QCOMPARE(QProcess::execute("ffmpeg", {"-y", "-loglevel", "error", "-i", plain, "-c", "copy", "-metadata", "location=+55.7558+037.6173/", film}), 0);
        const auto tellsThePlace = [](const QString &path) {
            QProcess probe;
            probe.start("ffprobe", {"-loglevel", "error", "-show_entries", "format_tags:stream_tags", path});
            return probe.waitForFinished() && probe.readAllStandardOutput().contains("55.7558");
        };
        QVERIFY(tellsThePlace(film));
        const QString copy = resultOf(m_tools->compressVideo(film, false, {}));
        QVERIFY(QFileInfo(copy).size() > 1000 && !tellsThePlace(copy));
        QCOMPARE(resultOf(m_tools->probeDisplaySize(copy)), resultOf(m_tools->probeDisplaySize(film)));
    }

    void trimsAStoryOrRefusesIt()
    {
        using namespace std::chrono_literals;
        VideoCompressor compressor(m_folders.temporary);
        const QString film = video("story.mp4", "320x240", 9);
        const QString part = resultOf(compressor.compressStory(film, VideoTrim{1500ms, 7000ms}, {}));
        Ffmpeg ffmpeg;
        QVERIFY(std::chrono::abs(resultOf(ffmpeg.getMediaInfo(part))->duration - 5500ms) < 200ms);

        QVERIFY(QFile::resize(film, 1000));
        QCOMPARE(failureOf<DamagedVideo>(compressor.compressStory(film, VideoTrim{0ms, 6000ms}, {})).what(),
                 "Не удалось сжать видео. Попробуй другое или сними короче.");
    }

    void aBusyMachineSpoilsNoStory()
    {
        using namespace std::chrono_literals;
        using namespace Qt::StringLiterals;
        const QString film = video("busy.mp4", "320x240", 6), busy = m_home.filePath("busy");
        QFile::copy(film, busy);
        QFile probe(m_home.filePath("ffprobe"));
        QVERIFY(probe.open(QIODevice::WriteOnly));
        probe.write(u"#!/bin/sh\nwhile [ -e '%1' ]; do :; done\nexec %2 \"$@\"\n"_s.arg(busy, QStandardPaths::findExecutable("ffprobe")).toUtf8());
        probe.close();
        probe.setPermissions(QFile::ReadOwner | QFile::ExeOwner);
        const auto restore = qScopeGuard([usual = std::exchange(Ffmpeg::systemFolder, m_home.path())] { Ffmpeg::systemFolder = usual; });

        VideoCompressor compressor(m_folders.temporary);
        auto story = compressor.compressStory(film, VideoTrim{0ms, 5000ms}, {});
        QByteArray asked;
        for (int question = 0; question < 2; ++question) {  // about the film, then about its part
            const auto isNew = [&] {
                QProcess list;
                list.start("pgrep", {"--parent", QString::number(getpid()), "ffprobe"});
                list.waitForFinished();
                const QByteArray before = std::exchange(asked, list.readAll());
                return asked != before && !asked.isEmpty();
            };
            QVERIFY(waitUntil(isNew));
            m_clock.advance(6s);
        }
        QFile::remove(busy);
        QVERIFY(QFile::exists(resultOf(std::move(story))));
    }

    void stopsACompressionThatIsCancelled()
    {
        const QString piece = video("piece.mp4", "1280x720", 1), path = m_home.filePath("long.mp4");
        QCOMPARE(QProcess::execute("ffmpeg", {"-loglevel", "error", "-stream_loop", "200", "-i", piece, "-c", "copy", path}), 0);
        const auto compression = m_tools->compressVideo(path, false, {});
        const auto roundOne = m_tools->compressVideo(path, true, {});
        QTest::qWait(200);
        m_tools->cancelCompression();
        QVERIFY(waitUntil([&] { return compression.isReady(); }));
        QVERIFY(!roundOne.isReady());                                               // that one goes on
    }
};

QTEST_GUILESS_MAIN(DesktopMediaToolsTest)
#include "desktop_media_tools_test.moc"
