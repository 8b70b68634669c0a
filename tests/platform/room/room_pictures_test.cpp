#include "platform/room/room_pictures.h"

#include <QTest>

// Pictures on their way to kolta-room and back.
class RoomPicturesTest : public QObject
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
        QVideoFrame frame(QVideoFrameFormat(QSize(4, 3), QVideoFrameFormat::PixelFormat(format)));
        QVERIFY(frame.map(QVideoFrame::WriteOnly));
        for (int line = 0; line < lines.size(); ++line)
            std::ranges::copy(lines[line], frame.bits(0) + line * frame.bytesPerLine(0));
        frame.unmap();

        QByteArray memory(20, 0);
        const CallPicture picture = putPicture(frame, reinterpret_cast<uchar *>(memory.data()));
        QCOMPARE(picture.kind, CallPicture::I420);
        QCOMPARE(memory, QByteArray("abcdefghijkl12345678"));
    }

    void whatIsNoPictureIsNotShown_data()
    {
        QTest::addColumn<int>("width");
        QTest::addColumn<int>("height");
        QTest::addColumn<bool>("isShown");
        QTest::newRow("one line") << 640 << 1 << false;
        QTest::newRow("one column") << 1 << 640 << false;
        QTest::newRow("the smallest") << 2 << 2 << true;
        QTest::newRow("odd") << 3 << 5 << true;
        QTest::newRow("the largest") << 4096 << 4096 << true;
        QTest::newRow("larger") << 4097 << 16 << false;
        QTest::newRow("nothing") << 0 << 0 << false;
    }
    void whatIsNoPictureIsNotShown()
    {
        QFETCH(int, width);
        QFETCH(int, height);
        PicturePassage room(PicturePassage::Filling), program(PicturePassage::Reading, SharedMemory::from(dup(room.handle())));
        room.give({CallPicture::I420, quint16(width), quint16(height), 7});
        const std::optional<CallPicture> picture = program.take();
        QVERIFY(picture);
        QTEST(takePicture(*picture, program.place()).isValid(), "isShown");
    }

    void theNewestPictureArrives()
    {
        PicturePassage from(PicturePassage::Filling), to(PicturePassage::Reading, SharedMemory::from(dup(from.handle())));
        const auto give = [&from](char what) {
            *from.place() = uchar(what);
            return from.give({CallPicture::I420, 2, 2});
        };
        QVERIFY(!to.take());
        QVERIFY(give('a'));
        QVERIFY(to.take());
        QVERIFY(give('b'));                                 // while 'a' is being read
        QVERIFY(!give('c'));                                // the other side knows already that there is one
        QCOMPARE(*to.place(), uchar('a'));
        QVERIFY(to.take());
        QCOMPARE(*to.place(), uchar('c'));
        QVERIFY(!to.take());
    }
};

QTEST_GUILESS_MAIN(RoomPicturesTest)
#include "room_pictures_test.moc"
