#include "platform/picture_file.h"

#include <QImageWriter>
#include <QTemporaryDir>
#include <QTest>
#include <QtEndian>

#include <csignal>
#include <sys/resource.h>

class PictureFileTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_home;

    QString write(const QByteArray &content)
    {
        QFile file(m_home.filePath("photo.png"));
        file.open(QIODevice::WriteOnly);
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

    // A site's icon that says it has 16 × 16 pixels.
    void unpacksNoVeryLargeIcon()
    {
        const auto iconAround = [this](QSize size) {
            QFile picture(draw("png", size));
            picture.open(QIODevice::ReadOnly);
            const QByteArray png = picture.readAll();
            QByteArray list = QByteArray::fromHex("000001000100" "10100000" "01002000" "00000000" "16000000");
            qToLittleEndian<quint32>(quint32(png.size()), list.data() + 14);
            return write(list + png);
        };
        const auto icon = openPicture(iconAround({16, 16}), {16, 16});
        QVERIFY(icon);
        QCOMPARE(icon->read().size(), QSize(16, 16));
        QVERIFY(!openPicture(iconAround({8001, 8001}), {16, 16}));
    }

    // A drawing can refer to other files of this machine, also to such as never end.
    void opensNothingElse()
    {
        QVERIFY(!openPicture(write("<svg xmlns='http://www.w3.org/2000/svg' width='9' height='9'/>")));
        QVERIFY(!openPicture(write({})));
        QVERIFY(!openPicture(m_home.filePath("none")));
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
        std::signal(SIGXFSZ, SIG_IGN);
        rlimit usual;
        getrlimit(RLIMIT_FSIZE, &usual);
        const rlimit none{0, usual.rlim_max};
        setrlimit(RLIMIT_FSIZE, &none);
        bool hasFailed = false;
        try {
            savePicture(photo, path, 85);
        } catch (const std::exception &) {
            hasFailed = true;
        }
        setrlimit(RLIMIT_FSIZE, &usual);
        QVERIFY(hasFailed && !QFile::exists(path));
        savePicture(photo, path, 85);
        QCOMPARE(QImage(path).size(), photo.size());
    }
};

QTEST_GUILESS_MAIN(PictureFileTest)
#include "picture_file_test.moc"
