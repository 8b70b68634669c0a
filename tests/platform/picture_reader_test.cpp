#include "apart/shared_memory.h"
#include "kit/waiting.h"
#include "platform/decoder_process.h"
#include "platform/picture_file.h"
#include "utils/worker.h"

#include <QBuffer>
#include <QDir>
#include <QElapsedTimer>
#include <QImageWriter>
#include <QProcess>
#include <QTemporaryDir>
#include <QTest>
#include <QtEndian>

#include <csignal>

#include <sys/resource.h>
#include <unistd.h>
#include <zlib.h>

using namespace std::chrono_literals;

namespace {

QByteArray pictureOf(QSize size, const char *format)
{
    QImage image(size, QImage::Format_RGB32);
    image.fill(Qt::red);
    QByteArray picture;
    QBuffer buffer(&picture);
    image.save(&buffer, format);
    return picture;
}

// For each note the JPEG library walks along all that came before.
QByteArray photoOfNotes(int count)
{
    const QByteArray photo = pictureOf({16, 16}, "jpeg");
    return photo.chopped(2) + QByteArray("\xFF\xE1\0\2", 4).repeated(count) + photo.last(2);
}

// Each pass goes over the whole picture again.
QByteArray photoOfPasses(int count, const QByteArray &between = {})
{
    QImage image(200, 200, QImage::Format_RGB32);
    image.fill(Qt::red);
    QByteArray photo;
    QBuffer buffer(&photo);
    QImageWriter writer(&buffer, "jpeg");
    writer.setProgressiveScanWrite(true);
    writer.write(image);
    const QByteArray pass = photo.mid(photo.lastIndexOf("\xFF\xDA")).chopped(2);
    return photo.chopped(2) + (between + pass).repeated(count - photo.count("\xFF\xDA")) + photo.last(2);
}

// Each unpacks to 7 MB, and all of them are kept.
QByteArray pictureOfTexts()
{
    const QByteArray body = QByteArray("zTXtComment\0\0", 13) + qCompress(QByteArray(7'000'000, 'a')).mid(4);
    QByteArray text(8, '\0');
    qToBigEndian<quint32>(quint32(body.size() - 4), text.data());
    qToBigEndian<quint32>(quint32(crc32(0, reinterpret_cast<const Bytef *>(body.data()), uInt(body.size()))), text.data() + 4);
    const qsizetype placeOfFirst = 33;
    return pictureOf({16, 16}, "png").insert(placeOfFirst, (text.first(4) + body + text.last(4)).repeated(100));
}

QList<int> livingDecodersOf(int parent)
{
    QList<int> processes;
    for (const QString &process : QDir("/proc").entryList({"[1-9]*"}, QDir::Dirs)) {
        QFile file("/proc/" + process + "/stat");
        const QList<QByteArray> facts = file.open(QIODevice::ReadOnly) ? file.readAll().split(' ') : QList<QByteArray>();
        if (facts.value(1) == "(kolta-decoder)" && facts.value(2) != "Z" && facts.value(3).toInt() == parent)
            processes.append(process.toInt());
    }
    return processes;
}

// Those that read. The first process starts them.
QList<int> livingDecoders()
{
    return livingDecodersOf(livingDecodersOf(getpid()).value(0, -1));
}

} // namespace

class PictureReaderTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_home;

    QString write(const char *name, const QByteArray &content)
    {
        QFile file(m_home.filePath(name));
        (void)file.open(QIODevice::WriteOnly);
        file.write(content);
        return file.fileName();
    }

    QString writeEndless(const char *name)
    {
        const QString path = write(name, pictureOf({16, 16}, "jpeg").chopped(2));
        QFile::resize(path, 1LL << 40);                             // of which the disk keeps nothing
        return path;
    }

private slots:
    void initTestCase()
    {
        rlimit threads;
        getrlimit(RLIMIT_NPROC, &threads);
        threads.rlim_cur = threads.rlim_max / 2;                    // as some desktops have it: nobody lifts it
        QCOMPARE(setrlimit(RLIMIT_NPROC, &threads), 0);
    }

    void survivesWhatItCannotRead_data()
    {
        QTest::addColumn<QString>("bad");
        QTest::newRow("takes all time") << writeEndless("endless");
        QTest::newRow("takes all memory") << write("greedy", pictureOfTexts());
    }
    void survivesWhatItCannotRead()
    {
        QFETCH(QString, bad);
        const QString good = write("good", pictureOf({40, 30}, "png"));
        const auto sizeOf = [](const QString &path) {
            const auto reader = openPicture(path);
            return reader ? reader->read().size() : QSize();
        };
        Worker other;
        auto harmed = other.run([=] { return sizeOf(bad); });
        for (int i = 0; i < 20; ++i)
            QCOMPARE(sizeOf(good), QSize(40, 30));                  // others come meanwhile
        QVERIFY(resultOf(std::move(harmed)).isEmpty());
        QCOMPARE(sizeOf(good), QSize(40, 30));

        QElapsedTimer time;
        time.start();
        QVERIFY(sizeOf(bad).isEmpty());                             // it isn't tried again
        QVERIFY(time.elapsed() < 1000);
    }

    // Small files, which could keep a processor busy for seconds whenever they are shown.
    void readsNoPhotoOfTooManyParts_data()
    {
        QTest::addColumn<QByteArray>("most");
        QTest::addColumn<QByteArray>("tooMany");
        QTest::newRow("passes") << photoOfPasses(100) << photoOfPasses(101);
        QTest::newRow("hidden passes") << photoOfPasses(100, QByteArray("\xFF\0", 2)) << photoOfPasses(101, QByteArray("\xFF\0", 2));
        QTest::newRow("notes") << photoOfNotes(900) << photoOfNotes(1000);
    }
    void readsNoPhotoOfTooManyParts()
    {
        QFETCH(QByteArray, most);
        QFETCH(QByteArray, tooMany);
        const auto picture = openPicture(write("most", most));
        QVERIFY(picture && !picture->read().isNull());
        QVERIFY(!openPicture(write("too many", tooMany)));
    }

    // Each is pulled and cut in its own way, and no larger than it may come.
    void readsAnyShapeIntoAnyPlace()
    {
        const QSize shapes[] = {{1, 1}, {3, 1000}, {1000, 3}, {40, 30}, {999, 1001}, {1600, 37}, {37, 1600}};
        for (const QSize &shape : shapes) {
            const QString file = write("shape", pictureOf(shape, "png"));
            for (const QSize &place : {QSize(1, 100), QSize(100, 1), QSize(40, 40), QSize(333, 77), QSize(2000, 2000)}) {
                for (const PictureFit fit : {PictureFit::Covering, PictureFit::Within}) {
                    const auto picture = openPicture(file, place, fit);
                    QVERIFY2(picture && !picture->read().isNull(), qPrintable(QDebug::toString(shape) + QDebug::toString(place)));
                }
            }
        }
    }

    // The system may kill a process when its memory is full, and one that has read other pictures may die of those.
    void triesAgainWhatMayBeInnocent()
    {
        const QString slow = writeEndless("slow");
        Worker other;
        const auto killOnce = [](int signal = SIGKILL) {
            if (!waitUntil([] { return DecoderProcess::isAnyAsked(); }))
                return false;
            const QList<int> processes = livingDecoders();
            for (const int process : processes) {
                kill(process, signal);
                kill(process, SIGCONT);
            }
            return waitUntil([&] { return std::ranges::none_of(processes, [](int process) { return livingDecoders().contains(process); }); });
        };
        const QString good = write("stopped", pictureOf({40, 30}, "png"));
        for (const int signal : {SIGKILL, SIGSEGV}) {
            QVERIFY(openPicture(good));
            for (const int process : livingDecoders())
                kill(process, SIGSTOP);
            auto read = other.run([good] { return openPicture(good) != nullptr; });
            QVERIFY(killOnce(signal));
            QVERIFY(resultOf(std::move(read)));
        }

        auto opened = other.run([slow] { return openPicture(slow) != nullptr; });
        for (int i = 0; i < 3; ++i)
            QVERIFY(killOnce());
        QVERIFY(!resultOf(std::move(opened)));
        const QList<int> before = livingDecoders();
        QVERIFY(!openPicture(slow));
        QCOMPARE(livingDecoders(), before);
    }

    // One that a picture has got hold of could else take all memory there is.
    void limitsDecodersForGood()
    {
#ifdef __SANITIZE_ADDRESS__
        QSKIP("it needs far more for its notes");
#endif
        const auto limit = [](int process, __rlimit_resource what) {
            rlimit limit{};
            prlimit(process, what, nullptr, &limit);
            return limit;
        };
        QVERIFY(openPicture(write("any", pictureOf({40, 30}, "png"))));
        for (const int process : livingDecoders()) {
            QVERIFY(limit(process, RLIMIT_DATA).rlim_max < 3'000'000'000);
            QTRY_VERIFY(limit(process, RLIMIT_NPROC).rlim_max < limit(0, RLIMIT_NPROC).rlim_cur);
        }
    }

    // What has got hold of a process could hide one picture in the next.
    void readsWhatIsSentByItself()
    {
        const QString picture = write("own", pictureOf({40, 30}, "png"));
        QVERIFY(openPicture(picture));
        const QList<int> before = livingDecoders();
        const auto own = openOwnPicture(picture);
        QVERIFY(own && livingDecoders().size() == before.size() + 1);
    }

    void endsWithTheProgram()
    {
        const auto readersOf = [](const QProcess &program) { return livingDecodersOf(livingDecodersOf(int(program.processId())).value(0, -1)); };
        QProcess program;
        program.start(QCoreApplication::applicationFilePath(), {"--reads", write("any", pictureOf({40, 30}, "png"))});
        QVERIFY(waitUntil([&] { return !readersOf(program).isEmpty(); }));
        const int reader = readersOf(program).first();
        kill(reader, SIGSTOP);                                      // as deaf as one that was taken over
        program.kill();
        program.waitForFinished();
        QVERIFY(waitUntil([&] { return QFile::symLinkTarget(QString("/proc/%1/exe").arg(reader)).isEmpty(); }));
    }

    void goesOnAfterADeath()
    {
        const auto frame = [](const char *pixel) { return QByteArray("21f9040005000000" "2c000000000100010000" "0202") + pixel + "0100"; };
        const QString gif = write("moves", QByteArray::fromHex("474946383961" "01000100" "800000" "ff0000" "0000ff" + frame("44") + frame("4c") + "3b"));
        const auto moving = openMovingPicture(gif, {10, 10}, PictureFit::Within);
        QVERIFY(moving);
        QCOMPARE(moving->frameCount(), 2);
        QCOMPARE(moving->read().pixelColor(0, 0), QColor(Qt::red));
        const QString still = write("still", pictureOf({40, 30}, "png"));
        {
            std::vector<std::shared_ptr<PictureReader>> several;
            for (int i = 0; i < 5; ++i)
                several.push_back(openPicture(still));
        }
        const QList<int> processes = livingDecoders();
        QVERIFY(processes.size() > 1);
        for (const int process : processes)
            kill(process, SIGSEGV);
        QTRY_VERIFY(livingDecoders().isEmpty());
        QCOMPARE(moving->read().pixelColor(0, 0), QColor(Qt::blue));
        QVERIFY(moving->read().isNull());
        QVERIFY(openPicture(still));
    }

    // A small file can hold millions of faults.
    void fillsNoLogWithFaults()
    {
        for (const int process : livingDecoders())
            kill(process, SIGKILL);
        QTRY_VERIFY(livingDecoders().isEmpty());
        QFile log(m_home.filePath("log"));
        QVERIFY(log.open(QIODevice::WriteOnly));
        const int usual = dup(STDERR_FILENO);
        dup2(log.handle(), STDERR_FILENO);
        const qsizetype placeOfFirst = 33;
        const auto picture = openPicture(write("faulty", pictureOf({40, 30}, "png").insert(placeOfFirst, QByteArray("\0\0\0\0gAMA\0\0\0\0", 12))));
        dup2(usual, STDERR_FILENO);
        close(usual);
        QVERIFY(picture);
        QCOMPARE(log.size(), 0);
    }

    // What read a hostile file may answer with the stranger's words.
    void believesNoAnswer_data()
    {
        QTest::addColumn<decoder::Frame>("frame");
        QTest::addColumn<bool>("isPicture");
        const auto row = [](const char *name, quint32 width, quint32 height, QImage::Format format, quint32 rowSize, quint32 profileSize = 0) {
            QTest::newRow(name) << decoder::Frame{width, height, quint32(format), rowSize, profileSize}
                                << (qstrcmp(name, "as it should be") == 0);
        };
        row("as it should be", 16, 16, QImage::Format_RGB32, 64);
        row("too high", 16, 17, QImage::Format_RGB32, 64);
        row("too wide for its rows", 17, 16, QImage::Format_RGB32, 64);
        row("pixels larger than its rows hold", 16, 16, QImage::Format_RGBA64, 64);
        row("endless", 0xFFFFFFFF, 0xFFFFFFFF, QImage::Format_Grayscale8, 4);
        row("rows without end", 16, 0x10000000, QImage::Format_RGB32, 0xFFFFFFF0);
        row("with a palette, which nobody sends", 16, 16, QImage::Format_Indexed8, 64);
        row("of no format", 16, 16, QImage::Format(1000), 64);
        row("nothing", 0, 16, QImage::Format_RGB32, 64);
        row("a profile behind the end", 16, 16, QImage::Format_RGB32, 64, 1);
    }
    void believesNoAnswer()
    {
        QFETCH(decoder::Frame, frame);
        QTEST(!imageIn(std::make_unique<SharedMemory>(16 * 64), frame).isNull(), "isPicture");
    }
};

int main(int count, char **arguments)
{
    const QCoreApplication application(count, arguments);
    if (const QStringList words = QCoreApplication::arguments(); words.value(1) == "--reads") {
        const auto picture = openPicture(words[2]);
        return QCoreApplication::exec();
    }
    PictureReaderTest test;
    return QTest::qExec(&test, count, arguments);
}

#include "picture_reader_test.moc"
