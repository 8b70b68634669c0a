#include "kit/full_disk.h"
#include "platform/picture_file.h"

#include <QBuffer>
#include <QColorSpace>
#include <QImageWriter>
#include <QTemporaryDir>
#include <QTest>
#include <QtEndian>

#include <sys/stat.h>

class PictureFileTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_home;

    QString write(const QByteArray &content)
    {
        QFile file(m_home.filePath("photo.png"));
        (void)file.open(QIODevice::WriteOnly);
        file.write(content);
        return file.fileName();
    }
    QString draw(const char *format, QSize size, QImageIOHandler::Transformations turn = {})
    {
        QImage image(size, QImage::Format_Mono);
        image.fill(0);
        QImageWriter writer(m_home.filePath("photo.png"), format);
        writer.setTransformation(turn);
        writer.write(image);
        return m_home.filePath("photo.png");
    }
    static QByteArray pngOf(const QImage &image)
    {
        QByteArray png;
        QBuffer buffer(&png);
        image.save(&buffer, "png");
        return png;
    }
    // Of a site. It says that it has 16 × 16 pixels.
    QString iconAround(const QByteArray &png)
    {
        QByteArray list = QByteArray::fromHex("000001000100" "10100000" "01002000" "00000000" "16000000");
        qToLittleEndian<quint32>(quint32(png.size()), list.data() + 14);
        return write(list + png);
    }

private slots:
    void readsNoMoreThanIsDrawn_data()
    {
        QTest::addColumn<QByteArray>("format");
        QTest::addColumn<QSize>("picture");
        QTest::addColumn<QSize>("covering");            // a place of 100 × 50
        QTest::addColumn<QSize>("within");
        const auto row = [](const char *name, const char *format, QSize picture, QSize covering, QSize within) {
            QTest::newRow(name) << QByteArray(format) << picture << covering << within;
        };
        row("png", "png", {400, 300}, {100, 75}, {66, 50});
        row("jpeg", "jpeg", {4000, 3000}, {100, 75}, {66, 50});
        row("webp", "webp", {400, 300}, {100, 75}, {66, 50});
        row("a site's icon", "ico", {32, 32}, {32, 32}, {32, 32});
        row("small", "png", {40, 30}, {40, 30}, {40, 30});
        row("a tower", "png", {1, 32000}, {1, 4}, {1, 50});
        row("a long one", "jpeg", {20000, 100}, {400, 50}, {100, 1});
        row("too many pixels", "png", {8001, 8001}, {}, {});
        row("a very large photo", "jpeg", {12000, 9000}, {100, 75}, {66, 50});
        row("too large a photo", "jpeg", {20000, 16000}, {}, {});
    }
    void readsNoMoreThanIsDrawn()
    {
        QFETCH(QByteArray, format);
        QFETCH(QSize, picture);
        const QString path = draw(format, picture);
        const auto sizeIn = [&](PictureFit fit) {
            const auto opened = openPicture(path, {100, 50}, fit);
            return opened ? opened->read().size() : QSize();
        };
        QTEST(sizeIn(PictureFit::Covering), "covering");
        QTEST(sizeIn(PictureFit::Within), "within");
    }

    void standsUpright()
    {
        const auto photo = openPicture(draw("jpeg", {400, 200}, QImageIOHandler::TransformationRotate90), {50, 100});
        QCOMPARE(uprightSize(*photo), QSize(200, 400));
        QCOMPARE(photo->read().size(), QSize(50, 100));
    }

    void keepsItsColoursWhenShrunk_data()
    {
        QTest::addColumn<QImage::Format>("format");
        QTest::newRow("of two colours") << QImage::Format_Mono;
        QTest::newRow("with a palette") << QImage::Format_Indexed8;
    }
    void keepsItsColoursWhenShrunk()
    {
        QFETCH(QImage::Format, format);
        const QColor orange(250, 150, 20);
        QImage drawn(400, 200, format);
        drawn.setColorTable({orange.rgb(), qRgb(0, 0, 80)});
        drawn.fill(0);
        QVERIFY(drawn.save(m_home.filePath("photo.png"), "png"));
        for (const QSize place : {QSize(100, 50), QSize()}) {
            const auto opened = openPicture(m_home.filePath("photo.png"), place);
            const QImage seen = opened->read().scaled(100, 50, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
            for (int x = 10; x < 90; ++x)
                QCOMPARE(seen.pixelColor(x, 25), orange);
        }
    }

    // Read smaller, it would still need as much memory as it has pixels.
    void unpacksNoVeryLargePicture()
    {
        QImage image(9000, 8000, QImage::Format_Grayscale8);
        image.fill(0);
        QImageWriter writer(m_home.filePath("photo.png"), "jpeg");
        writer.setProgressiveScanWrite(true);
        QVERIFY(writer.write(image));
        QVERIFY(!openPicture(m_home.filePath("photo.png"), {100, 50}));
    }

    void unpacksNoVeryLargeIcon()
    {
        const auto png = [this](QSize size, QImage::Format format) {
            QImage image(size, format);
            image.fill(0);
            return pngOf(image);
        };
        const auto icon = openPicture(iconAround(png({16, 16}, QImage::Format_Mono)), {16, 16});
        QVERIFY(icon);
        QCOMPARE(icon->read().size(), QSize(16, 16));
        QVERIFY(!openPicture(iconAround(png({8001, 8001}, QImage::Format_Mono)), {16, 16}));
        constexpr auto fit = PictureFit::Covering;
        QVERIFY(openPicture(iconAround(png({20, 20}, QImage::Format_RGBA8888)), {}, fit, 400));
        QVERIFY(!openPicture(iconAround(png({20, 20}, QImage::Format_RGBA64)), {}, fit, 400));      // takes twice the room
    }

    void readsNoTextsInPictures_data()
    {
        QImage image(20, 20, QImage::Format_RGB32);
        image.fill(Qt::red);
        image.setColorSpace(QColorSpace(QColorSpace::AdobeRgb));
        const QByteArray plain = pngOf(image);
        image.setText("Comment", QString(2000, 'a'));
        const QByteArray before = pngOf(image);
        const qsizetype begin = before.indexOf("zTXt") - 4, length = 12 + qFromBigEndian<qint32>(before.constData() + begin);
        QByteArray after = plain;
        after.insert(plain.indexOf("IEND") - 4, before.mid(begin, length));
        QTest::addColumn<QByteArray>("png");
        QTest::newRow("none") << plain;
        QTest::newRow("before the picture") << before;
        QTest::newRow("after it") << after;
        QTest::newRow("its end is missing") << after.chopped(4);
    }
    void readsNoTextsInPictures()
    {
        QFETCH(QByteArray, png);
        const QString path = write(png);
        for (const auto &picture : {openPictureToSave(path), openOwnPicture(path)}) {
            QCOMPARE(picture->size(), QSize(20, 20));
            const QImage read = picture->read();
            QCOMPARE(read.pixelColor(5, 5), QColor(Qt::red));
            QCOMPARE(read.colorSpace(), QColorSpace(QColorSpace::AdobeRgb));
            QVERIFY(read.textKeys().isEmpty());
        }
        QCOMPARE(readTinyPicture(png).size(), QSize(20, 20));
        QVERIFY(readTinyPicture(png).textKeys().isEmpty());
        QVERIFY(openPicture(iconAround(png)));
    }

    // The reader walks along all of them for each new one.
    void readsNoPhotoOfEndlessNotes_data()
    {
        QImage image(20, 20, QImage::Format_RGB32);
        image.fill(Qt::red);
        QByteArray photo;
        QBuffer buffer(&photo);
        QVERIFY(image.save(&buffer, "jpeg"));
        const QByteArray notes = QByteArray("\xFF\xE1\0\2", 4).repeated(1'000'000);
        QTest::addColumn<QByteArray>("photo");
        QTest::addColumn<bool>("isPicture");
        QTest::newRow("behind the pixels") << photo.chopped(2) + notes + photo.last(2) << false;
        QTest::newRow("within another note") << photo.first(2) + QByteArray("\xFF\xE1\xEA\x62", 4) + notes.first(60'000) + photo.mid(2) << true;
        QTest::newRow("behind its end") << photo + notes << true;      // where moving photos have their film
    }
    void readsNoPhotoOfEndlessNotes()
    {
        QFETCH(QByteArray, photo);
        const auto picture = openPicture(write(photo));
        QTEST(picture && !picture->read().isNull(), "isPicture");
    }

    // Animations that move one pixel on a canvas of any size.
    void unpacksNoMoreThanTheCanvas_data()
    {
        const auto number = [](int value, int bytes) {
            QByteArray text(4, '\0');
            qToLittleEndian<qint32>(value, text.data());
            return text.left(bytes);
        };
        const auto gif = [=](int side) {
            return "GIF89a" + number(side, 2) + number(side, 2) + QByteArray::fromHex("800000" "ff0000" "0000ff" "2c000000000100010000" "0202440100" "3b");
        };
        const auto webp = [=](int side) {
            const QByteArray pixel = QByteArray::fromHex("5650384c0f0000002f000000000710fd8ffe0722a2ff0100");
            const QByteArray frame = QByteArray(12, '\0') + number(100, 4) + pixel;
            const QByteArray all = "WEBPVP8X" + number(10, 4) + number(0x12, 4) + number(side - 1, 3) + number(side - 1, 3) + "ANIM" + number(6, 4)
                                 + QByteArray(6, '\0') + "ANMF" + number(int(frame.size()), 4) + frame;
            return "RIFF" + number(int(all.size()), 4) + all;
        };
        QTest::addColumn<QByteArray>("small");              // 2500 pixels wide and high
        QTest::addColumn<QByteArray>("large");              // 8001
        QTest::newRow("gif") << gif(2500) << gif(8001);
        QTest::newRow("webp") << webp(2500) << webp(8001);
    }
    void unpacksNoMoreThanTheCanvas()
    {
        QFETCH(QByteArray, small);
        QFETCH(QByteArray, large);
        const auto picture = openPicture(write(small), {100, 50});
        QVERIFY(picture);
        QCOMPARE(uprightSize(*picture), QSize(2500, 2500));
        QCOMPARE(picture->read().size(), QSize(100, 100));
        QVERIFY(!openPicture(write(small), {100, 50}, PictureFit::Covering, mostPixelsOfMany));
        QVERIFY(!openPicture(write(large), {100, 50}));
        QVERIFY(readTinyPicture(small).isNull());
    }

    // A drawing can refer to other files of this machine, also to such as never end.
    void opensNothingElse()
    {
        QVERIFY(!openPicture(write("<svg xmlns='http://www.w3.org/2000/svg' width='9' height='9'/>")));
        QVERIFY(!openPicture(write({})));
        QVERIFY(!openPicture(write("\xFF\xD8\xFF")));        // a photo that broke off
        QVERIFY(!openPicture(m_home.filePath("none")));
    }

    void readsNothingElseThanPictures()
    {
        const QByteArray other = m_home.filePath("other.png").toUtf8();        // who reads it waits for ever
        QCOMPARE(mkfifo(other, 0600), 0);
        QVERIFY(!openOwnPicture(write("<svg xmlns='http://www.w3.org/2000/svg' xmlns:xlink='http://www.w3.org/1999/xlink'>"
                                      "<image xlink:href='" + other + "' width='9' height='9'/></svg>")));
    }

    void animationsMove()
    {
        const auto frame = [](const char *pixel) { return QByteArray("21f9040005000000" "2c000000000100010000" "0202") + pixel + "0100"; };
        const QByteArray gif = "474946383961" "01000100" "800000" "ff0000" "0000ff" + frame("44") + frame("4c") + "3b";
        const auto moving = openPicture(write(QByteArray::fromHex(gif)), {50, 50});
        QCOMPARE(moving->read().pixelColor(0, 0), QColor(Qt::red));
        QCOMPARE(moving->nextImageDelay(), 50);
        QCOMPARE(moving->read().pixelColor(0, 0), QColor(Qt::blue));
        QVERIFY(moving->read().isNull());
    }

    void leavesNothingOnAFullDisk()
    {
        QImage photo(20, 20, QImage::Format_RGB32);
        photo.fill(Qt::red);
        const QString path = m_home.filePath("small.jpg");
        {
            const FullDisk disk;
            QVERIFY_THROWS_EXCEPTION(std::exception, savePicture(photo, path, 85));
        }
        QVERIFY(!QFile::exists(path));
        savePicture(photo, path, 85);
        QCOMPARE(QImage(path).size(), photo.size());
    }
};

QTEST_GUILESS_MAIN(PictureFileTest)
#include "picture_file_test.moc"
