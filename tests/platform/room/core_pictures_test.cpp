#include "platform/room/core_pictures.h"

#include <QTest>

// What cameras send, on its way to the media core.
class CorePicturesTest : public QObject
{
    Q_OBJECT

private slots:
    void packedPixelsBecomePlanes_data()
    {
        QTest::addColumn<int>("format");
        QTest::addColumn<QByteArrayList>("lines");
        QTest::newRow("YUYV") << int(QVideoFrameFormat::Format_YUYV) << QByteArrayList{"a1b5c2d6", "e.f.g.h.", "i3j7k4l8"};
        QTest::newRow("UYVY") << int(QVideoFrameFormat::Format_UYVY) << QByteArrayList{"1a5b2c6d", ".e.f.g.h", "3i7j4k8l"};
    }
    void packedPixelsBecomePlanes()
    {
        QFETCH(int, format);
        QFETCH(QByteArrayList, lines);
        QVideoFrame picture(QVideoFrameFormat(QSize(4, 3), QVideoFrameFormat::PixelFormat(format)));
        QVERIFY(picture.map(QVideoFrame::WriteOnly));
        for (int line = 0; line < lines.size(); ++line)
            std::ranges::copy(lines[line], picture.bits(0) + line * picture.bytesPerLine(0));
        picture.unmap();

        const PictureForCore readable(picture);
        QByteArrayList planes;
        for (const auto &plane : readable.info().components())
            planes << QByteArray(reinterpret_cast<const char *>(plane.data_ptr()), plane.size());
        QCOMPARE(planes, (QByteArrayList{"abcdefghijkl", "1234", "5678"}));
    }
};

QTEST_GUILESS_MAIN(CorePicturesTest)
#include "core_pictures_test.moc"
