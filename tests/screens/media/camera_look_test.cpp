/*
 * Checks the choices behind the camera screen: which zoom levels, flash mode, camera and format
 * are taken, and which part of a photo is kept. These are functions from values to values, so rows
 * of data cover them without a window or a device. The two tests on video frames make sure that
 * what ownCopy() returns keeps its picture, and that rotation and mirroring come along even when
 * the source frame is filled anew.
 */
#include "platform/camera/desktop_camera.h"
#include "platform/camera/picture_rotation.h"
#include "screens/media/camera/camera_look.h"
#include "services/media/photo_frame_crop.h"

#include <QBuffer>
#include <QTest>

// The decisions of the camera screen.
class CameraLookTest : public QObject
{
    Q_OBJECT

private slots:
    void offersZoomLevels_data()
    {
        QTest::addColumn<double>("minZoom");
        QTest::addColumn<double>("maxZoom");
        QTest::addColumn<QString>("levels");
        QTest::newRow("none") << 1.0 << 1.0 << "";
        QTest::newRow("wide and far") << 0.5 << 10.0 << "0.5=0.5 1=1 2=2 5=5";
        QTest::newRow("only far") << 1.0 << 4.0 << "1=1 2=2";
        // A range with a single step leaves nothing to choose, so no level is offered, not even
        // 0.6.
        QTest::newRow("one wide step") << 0.6 << 0.6 << "";
        // The level is the camera's own minimum, 0.6, while its label stays 0.5.
        QTest::newRow("the same level twice") << 0.6 << 2.0 << "0.6=0.5 1=1 2=2";
        QTest::newRow("only near") << 2.0 << 6.0 << "2=2 5=5";
    }
    void offersZoomLevels()
    {
        QFETCH(double, minZoom);
        QFETCH(double, maxZoom);
        QStringList levels;
        for (const ZoomLevel &level : camera_look::zoomLevels(minZoom, maxZoom))
            levels.append(QString::number(level.level) + '=' + level.label);
        QTEST(levels.join(' '), "levels");
    }

    void stepsThroughTheFlash()
    {
        using enum CameraDevice::Flash;
        const auto way = [](bool isVideoMode) {
            QList<CameraDevice::Flash> way{Off};
            // Four steps from Off go once round and beyond, which shows where each circle closes:
            // after three modes for photos, after two for videos.
            for (int i = 0; i < 4; ++i)
                way.append(camera_look::nextFlash(way.last(), isVideoMode));
            return way;
        };
        QCOMPARE(way(false), (QList<CameraDevice::Flash>{Off, Auto, Always, Off, Auto}));
        QCOMPARE(way(true), (QList<CameraDevice::Flash>{Off, Torch, Off, Torch, Off}));
    }

    void choosesCameras_data()
    {
        QTest::addColumn<QString>("cameras");               // by where they look
        QTest::addColumn<int>("first");
        QTest::addColumn<int>("other");                     // than the first
        QTest::newRow("none") << "" << -1 << -1;
        QTest::newRow("one") << "f" << 0 << -1;
        QTest::newRow("a phone's") << "fb" << 1 << 0;
        QTest::newRow("all in front") << "ff" << 0 << -1;
        // From 0 the turn passes over 1, which looks the same way, and goes to 2.
        QTest::newRow("two behind") << "bbf" << 0 << 2;
        QTest::newRow("plugged in") << "ee" << 0 << -1;
    }
    void choosesCameras()
    {
        QFETCH(QString, cameras);
        QList<CameraInfo> list;
        for (const QChar camera : cameras)
            list.append(CameraInfo{.facing = camera == 'f' ? CameraInfo::Front : camera == 'b' ? CameraInfo::Back : CameraInfo::External});
        const int first = camera_look::firstCamera(list);
        QTEST(first, "first");
        QTEST(camera_look::otherCamera(list, first), "other");
    }

    void choosesFormats_data()
    {
        QTest::addColumn<int>("preset");
        QTest::addColumn<int>("best");
        QTest::newRow("small") << int(CameraSettings::Medium) << 0;
        // Index 2 and not 1: both are 1920 by 1080, but 5 frames a second lose to 30.
        QTest::newRow("large") << int(CameraSettings::VeryHigh) << 2;
        // 2560 by 1440 at 30 frames wins over the larger 3840 by 2160, which manages 10.
        QTest::newRow("largest") << int(CameraSettings::UltraHigh) << 3;
    }
    void choosesFormats()
    {
        QFETCH(int, preset);
        const QList<CameraFormat> formats{{{640, 480}, 30}, {{1920, 1080}, 5}, {{1920, 1080}, 30}, {{2560, 1440}, 30}, {{3840, 2160}, 10}};
        QTEST(bestFormat(formats, CameraSettings::Preset(preset)), "best");
        QCOMPARE(bestFormat({}, CameraSettings::Medium), -1);
        QCOMPARE(bestFormat({{{1920, 1080}, 30}, {{1280, 720}, 30}}, CameraSettings::Medium), 1);       // all are too large
    }

    // Other threads may still draw the last one.
    void keepsPicturesApartFromTheCamerasMemory_data()
    {
        QTest::addColumn<int>("format");
        QTest::newRow("packed pixels") << int(QVideoFrameFormat::Format_YUYV);
        QTest::newRow("planes") << int(QVideoFrameFormat::Format_NV12);
        QTest::newRow("a JPEG") << int(QVideoFrameFormat::Format_Jpeg);
    }
    void keepsPicturesApartFromTheCamerasMemory()
    {
        QFETCH(int, format);
        const auto fill = [](QVideoFrame &picture, char first) {
            QVERIFY(picture.map(QVideoFrame::WriteOnly));
            // Each plane gets a letter of its own, a for the first and b for the next, so planes
            // mixed up in the copy would show.
            for (int plane = 0; plane < picture.planeCount(); ++plane)
                std::fill_n(picture.bits(plane), picture.mappedBytes(plane), uchar(first + plane));
            picture.unmap();
        };
        QVideoFrame picture(QVideoFrameFormat(QSize(36, 24), QVideoFrameFormat::PixelFormat(format)));
        fill(picture, 'a');
        setRotation(picture, 90);
        picture.setMirrored(true);
        QVideoFrame shown = ownCopy(picture);
        // Overwrites the source after the copy, as a camera reusing its buffer would. A copy that
        // shared the memory would now read x.
        fill(picture, 'x');
        QVERIFY(rotationOf(shown) == 90 && shown.mirrored());
        QVERIFY(shown.map(QVideoFrame::ReadOnly));
        for (int plane = 0; plane < shown.planeCount(); ++plane) {
            const QByteArray pixels(reinterpret_cast<const char *>(shown.bits(plane)), shown.mappedBytes(plane));
            QCOMPARE(pixels, QByteArray(pixels.size(), char('a' + plane)));
        }
        shown.unmap();
    }

    void keepsAJpegWithItsThumbnail()
    {
        QImage drawn(36, 24, QImage::Format_RGB32);
        drawn.fill(Qt::darkCyan);
        QByteArray jpeg;
        QBuffer file(&jpeg);
        QVERIFY(file.open(QIODevice::WriteOnly) && drawn.save(&file, "JPEG"));
        // The length of a JPEG segment counts its own two bytes but not the marker, and is stored
        // high byte first: a file of 700 bytes gives 702, stored as 2 and 190.
        const int length = int(jpeg.size()) + 2;
        const QByteArray thumbnail = QByteArray("\xFF\xED") + char(length / 256) + char(length % 256) + jpeg;
        // Goes in behind the two bytes that open the file. The thumbnail is a whole JPEG with an
        // end marker of its own, so a copy that stopped at the first end marker would lose the
        // picture.
        jpeg.insert(2, thumbnail);

        QVideoFrame picture(QVideoFrameFormat(drawn.size(), QVideoFrameFormat::Format_Jpeg));
        QVERIFY(picture.map(QVideoFrame::WriteOnly) && picture.mappedBytes(0) >= jpeg.size());
        std::copy(jpeg.cbegin(), jpeg.cend(), picture.bits(0));
        picture.unmap();
        QVideoFrame shown = ownCopy(picture);
        QVERIFY(shown.map(QVideoFrame::ReadOnly));
        const QImage seen = QImage::fromData(shown.bits(0), shown.mappedBytes(0), "JPEG");
        shown.unmap();
        QVERIFY(!seen.isNull());
        // Compares decoded pictures, as the mapped frame may be longer than the file in it.
        QCOMPARE(seen, QImage::fromData(jpeg, "JPEG"));
    }

    void framesPhotos_data()
    {
        QTest::addColumn<QSize>("photo");
        QTest::addColumn<QRect>("frame");
        // 1080 * 0.5625 = 607.5 becomes 608, and (1920 - 608) / 2 = 656 puts the frame in the
        // middle.
        QTest::newRow("wide") << QSize(1920, 1080) << QRect(656, 0, 608, 1080);
        QTest::newRow("as it was framed") << QSize(1080, 1920) << QRect();
        // 1090 / 1920 is 0.568, close enough to 0.5625 to leave the photo whole.
        QTest::newRow("nearly so") << QSize(1090, 1920) << QRect();
        QTest::newRow("too tall") << QSize(1000, 2000) << QRect(0, 111, 1000, 1778);
    }
    void framesPhotos()
    {
        QFETCH(QSize, photo);
        // No value means no crop, and a null QRect stands for that in the rows.
        QTEST(photoFrame(photo, 0.5625).value_or(QRect()), "frame");
    }
};

QTEST_MAIN(CameraLookTest)
#include "camera_look_test.moc"
