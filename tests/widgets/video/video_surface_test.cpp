#include "kit/turned_film.h"
#include "kit/waiting.h"
#include "kit/window/stage.h"
#include "platform/player/film_player.h"

#include <QElapsedTimer>
#include <QProcess>
#include <QTemporaryDir>
#include <QThreadPool>
#include <QtEndian>

using namespace std::chrono_literals;


// Real films, made for the test, in a real window.
class VideoSurfaceTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_folder;

    QString film(const QString &name, const QStringList &options)
    {
        const QString path = m_folder.filePath(name);
        QProcess ffmpeg;
        ffmpeg.start("ffmpeg", QStringList{"-v", "error", "-f", "lavfi", "-i", "testsrc=size=320x200:rate=25:duration=2"} << options << path);
        ffmpeg.waitForFinished();
        return path;
    }
    // Each piece of the film says that it has so many, all alike: that takes no room in the file.
    static void claimPictures(const QString &path, quint32 count)
    {
        QFile file(path);
        QVERIFY(file.open(QIODevice::ReadWrite));
        const QByteArray content = file.readAll();
        QByteArray claim = QByteArray::fromHex("00000001" "00000000");
        qToBigEndian(count, claim.data() + 4);
        for (qsizetype at = content.indexOf("trun"); at >= 0; at = content.indexOf("trun", at + 1)) {
            QVERIFY(file.seek(at + 4));
            file.write(claim);
        }
    }

private slots:
    void playsFilms()
    {
        FilmPlayers players;
        Stage stage("VideoSurface { objectName: 'film'; anchors.fill: parent }", {640, 400});
        const auto player = players.create(MediaPlayers::Film);
        stage.driver.item("film").setProperty("player", QVariant::fromValue(player.get()));
        player->open(film("film.mp4", {"-pix_fmt", "yuv420p"}));
        QVERIFY(waitUntil([&] { return player->state().isReady && player->state().duration > 1900ms; }));
        QCOMPARE(player->state().size, QSize(320, 200));
        QVERIFY(!player->state().isPlaying);
        player->play();
        QVERIFY(waitUntil([&] { return player->state().position > 500ms; }));
        stage.driver.picture("film");
        const QImage shown = stage.window->grabWindow();
        QSet<QRgb> colours;
        for (int x = 5; x < shown.width(); x += 20)
            colours.insert(shown.pixel(x, 30) & 0xF0F0F0);
        QVERIFY2(colours.size() > 5, "the picture stays empty");
        player->seek(1500ms);
        QVERIFY(waitUntil([&] { return player->state().position >= 1500ms; }));
        QVERIFY(waitUntil([&] { return player->state().hasEnded; }));
    }

    // As telephones store them: lying on their side.
    void turnsFilmsUpright()
    {
        FilmPlayers players;
        Stage stage("VideoSurface { objectName: 'film'; anchors.fill: parent }", {400, 640});
        const auto player = players.create(MediaPlayers::Film);
        stage.driver.item("film").setProperty("player", QVariant::fromValue(player.get()));
        player->open(turnedFilm(film("level.mp4", {"-pix_fmt", "yuv420p"})));
        QVERIFY(waitUntil([&] { return player->state().isReady; }));
        QCOMPARE(player->state().size, QSize(200, 320));
        player->play();
        QVERIFY(waitUntil([&] { return player->state().position > 500ms; }));
        stage.driver.picture("film-upright");
        const QImage shown = stage.window->grabWindow();
        QVERIFY(shown.pixelColor(20, 20) != QColor(Qt::black) || shown.pixelColor(380, 620) != QColor(Qt::black));     // it fills the window
    }

    // An .mp4 may hold nothing else. Where films play silently, there is nothing to play then.
    void hearsFilmsWithoutAPicture_data()
    {
        QTest::addColumn<double>("volume");
        QTest::newRow("loud") << 1.0;
        QTest::newRow("silent") << 0.0;
    }
    void hearsFilmsWithoutAPicture()
    {
        QFETCH(double, volume);
        FilmPlayers players;
        Stage stage("VideoSurface { objectName: 'film'; anchors.fill: parent }", {640, 400});
        const auto player = players.create(MediaPlayers::Film);
        player->setVolume(volume);
        stage.driver.item("film").setProperty("player", QVariant::fromValue(player.get()));
        player->open(film(QString("sound%1.mp4").arg(volume), {"-f", "lavfi", "-i", "sine=duration=1", "-map", "1:a"}));
        QVERIFY(waitUntil([&] { return player->state().isReady; }));
        QVERIFY(player->state().size.isEmpty() && player->state().error.isEmpty());
        if (volume == 0)
            return;
        player->play();
        QVERIFY(waitUntil([&] { return player->state().position > 500ms; }));
    }

    void refusesWhatIsNone_data()
    {
        QTest::addColumn<QByteArray>("content");
        QTest::newRow("a text") << QByteArray("no film at all");
        QTest::newRow("a list of files") << QByteArray("#EXTM3U\n#EXTINF:10,\nfile:///etc/hostname\n");
        QTest::newRow("a list for ffmpeg") << QByteArray("ffconcat version 1.0\nfile film.mp4\n");
    }
    void refusesWhatIsNone()
    {
        QFETCH(QByteArray, content);
        QFile file(m_folder.filePath("claims.mp4"));
        QVERIFY(file.open(QIODevice::WriteOnly));
        file.write(content);
        file.close();
        FilmPlayers players;
        const auto player = players.create(MediaPlayers::Sound);
        player->open(file.fileName());
        QVERIFY(waitUntil([&] { return !player->state().error.isEmpty(); }));
        QVERIFY(!player->state().isReady);
    }

    // A few bytes may say that they need gigabytes.
    void readsNoEndlessFilms_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<QStringList>("options");
        QTest::addColumn<bool>("isFilm");
        const auto streams = [](int count) {
            QStringList options{"-frames:v", "1", "-c:v", "mjpeg"};
            for (; count > 0; --count)
                options += {"-map", "0"};
            return options;
        };
        const QStringList large{"-frames:v", "1", "-pix_fmt", "yuvj420p", "-c:v", "mjpeg", "-vf"};
        QTest::newRow("40 streams") << "many.mkv" << streams(40) << true;
        QTest::newRow("8K") << "8k.mp4" << large + QStringList{"scale=8192:4320"} << true;
        QTest::newRow("more pixels") << "larger.mp4" << large + QStringList{"scale=8192:5000"} << false;
        QTest::newRow("millions of pictures") << "pieces.mp4" << QStringList{"-movflags", "frag_keyframe+empty_moov+default_base_moof"} << false;
    }
    void readsNoEndlessFilms()
    {
        QFETCH(QString, name);
        QFETCH(QStringList, options);
        const QString path = film(name, options);
        if (name == "pieces.mp4")
            claimPictures(path, 80'000'000);
        FilmPlayers players;
        Stage stage("VideoSurface { objectName: 'film'; anchors.fill: parent }", {640, 400});
        const auto player = players.create(MediaPlayers::Film);
        stage.driver.item("film").setProperty("player", QVariant::fromValue(player.get()));
        player->open(path);
        QVERIFY(waitUntil([&] { return player->state().isReady || !player->state().error.isEmpty(); }));
        QTEST(player->state().error.isEmpty(), "isFilm");
    }

    void playsSounds()
    {
        FilmPlayers players;
        const auto player = players.create(MediaPlayers::Sound);
        player->open(film("sound.m4a", {"-f", "lavfi", "-i", "sine=duration=1", "-map", "1:a"}));
        QVERIFY(waitUntil([&] { return player->state().isReady; }));
        qint64 longest = 0;                                 // a starved engine may drop some of it
        for (int round = 0; round < 5 && longest < 1000; ++round) {
            player->pause();
            player->seek(0ms);
            QVERIFY(waitUntil([&] { return !player->state().hasEnded; }));
            QElapsedTimer time;
            time.start();
            player->play();
            QVERIFY(waitUntil([&] { return player->state().hasEnded; }));
            longest = std::max(longest, time.elapsed());
        }
        QVERIFY2(longest >= 1000, "the last of it isn't heard");

        for (const auto last : {950ms, 1000ms}) {
            player->pause();
            player->seek(0ms);
            QVERIFY(waitUntil([&] { return !player->state().hasEnded; }));
            player->seek(last);
            QVERIFY(waitUntil([&] { return player->state().position > 900ms; }));
            pass(300);
            QVERIFY(!player->state().hasEnded);
            player->play();
            QVERIFY(waitUntil([&] { return player->state().hasEnded; }));
        }
    }
};

QTEST_MAIN(VideoSurfaceTest)
#include "video_surface_test.moc"
