#include "kit/turned_film.h"
#include "kit/waiting.h"
#include "kit/window/stage.h"
#include "platform/player/mpv_player.h"
#include "platform/process_memory.h"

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
        MpvPlayers players;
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
        MpvPlayers players;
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
        MpvPlayers players;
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
        MpvPlayers players;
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
        QTest::newRow("16 streams") << "few.mp4" << streams(16) << true;
        QTest::newRow("17 streams") << "many.mp4" << streams(17) << false;
        QTest::newRow("40 streams where that is usual") << "many.mkv" << streams(40) << true;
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
            claimPictures(path, 8'000'000);
        MpvPlayers players;
        Stage stage("VideoSurface { objectName: 'film'; anchors.fill: parent }", {640, 400});
        const auto player = players.create(MediaPlayers::Film);
        stage.driver.item("film").setProperty("player", QVariant::fromValue(player.get()));
        player->open(path);
        QVERIFY(waitUntil([&] { return player->state().isReady || !player->state().error.isEmpty(); }));
        QTEST(player->state().error.isEmpty(), "isFilm");
    }

    // Its engine can't be stopped while it reads how many pictures there are.
    void keepsNoThreadFromOthersForAnEndlessFilm()
    {
        QStringList options{"-frames:v", "1", "-c:v", "mjpeg", "-movflags", "frag_keyframe+empty_moov+default_base_moof"};
        for (int stream = 0; stream < 2; ++stream)
            options += {"-map", "0"};
        const QString path = film("endless.mp4", options);
        claimPictures(path, 5'000'000);
        MpvPlayers players;
        auto player = players.create(MediaPlayers::Sound);
        player->open(path);
        QVERIFY(waitUntil([&] { return static_cast<MpvPlayer &>(*player).core() != nullptr; }));
        waitUntil([&] { return player->state().isReady; }, 200);            // it has begun to read
        player.reset();
        QVERIFY(QThreadPool::globalInstance()->waitForDone(100));
    }

    // A chat shows many at once, and opens them by itself.
    void playsOnBesideAnAlbumOfEndlessFilms()
    {
        constexpr qint64 megabyte = 1 << 20;
        QStringList options{"-frames:v", "1", "-c:v", "mjpeg", "-movflags", "frag_keyframe+empty_moov+default_base_moof"};
        for (int stream = 0; stream < 12; ++stream)
            options += {"-map", "0"};
        const QString endless = film("album.mp4", options);
        claimPictures(endless, 2'000'000);                  // each of them would take 700 MB
        MpvPlayers players;
        Stage stage("Row { Repeater { model: 4; VideoSurface { objectName: 'film' + index; width: 160; height: 100 } } }", {640, 100});
        std::vector<std::unique_ptr<MediaPlayer>> album;
        const auto open = [&](const QString &path) {
            album.push_back(players.create(MediaPlayers::SmallFilm));
            stage.driver.item("film" + QString::number(album.size() - 1)).setProperty("player", QVariant::fromValue(album.back().get()));
            album.back()->setLooping(true);
            album.back()->open(path);
            album.back()->play();
        };
        open(film("ordinary.mp4", {"-pix_fmt", "yuv420p"}));
        const MediaPlayer::State &ordinary = album.front()->state();
        QVERIFY(waitUntil([&] { return ordinary.position > 100ms; }));

        const qint64 before = ownMemory();
        const auto asUsual = qScopeGuard([] { setMostMemoryWithFilms(0); });
        setMostMemoryWithFilms(before + 150 * megabyte);
        for (int i = 0; i < 3; ++i)
            open(endless);
        qint64 most = 0;
        QVERIFY(waitUntil([&] {
            most = std::max(most, ownMemory() - before);
            return std::all_of(album.begin(), album.end(), [](const auto &film) { return film->state().isReady || !film->state().error.isEmpty(); });
        }));
        QVERIFY2(most < 1000 * megabyte, qPrintable(QString::number(most / megabyte)));
        const auto position = ordinary.position;
        QVERIFY(waitUntil([&] { return ordinary.position != position; }));
        QVERIFY(ordinary.error.isEmpty());
    }

    void playsSoundsWhereFilmsFindNoMemory()
    {
        const auto asUsual = qScopeGuard([] { setMostMemoryWithFilms(0); });
        setMostMemoryWithFilms(-(qint64(1) << 40));
        MpvPlayers players;
        Stage stage("VideoSurface { objectName: 'film'; anchors.fill: parent }", {640, 400});
        const auto picture = players.create(MediaPlayers::Film);
        stage.driver.item("film").setProperty("player", QVariant::fromValue(picture.get()));
        picture->open(film("refused.mp4", {"-pix_fmt", "yuv420p"}));
        QVERIFY(waitUntil([&] { return !picture->state().error.isEmpty(); }));
        const auto voice = players.create(MediaPlayers::Sound);
        voice->open(film("voice.m4a", {"-f", "lavfi", "-i", "sine=duration=2", "-map", "1:a"}));
        voice->play();
        QVERIFY(waitUntil([&] { return voice->state().position > 500ms; }));
    }

    void playsSounds()
    {
        MpvPlayers players;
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

    // Nobody can stop an engine within a picture. This one goes over all its pixels again and again, and changes none.
    // Last, as others would wait for its thread.
    void waitsForNoEndlessPicture_data()
    {
        QTest::addColumn<int>("passes");
        QTest::newRow("some seconds") << 40;
        QTest::newRow("hours") << 10'000;
    }
    void waitsForNoEndlessPicture()
    {
        QFETCH(int, passes);
        const auto part = [](const char *head, qsizetype zeros) { return QByteArray::fromHex(head) + QByteArray(zeros, 0); };
        const QByteArray again = part("ffda0008" "01" "0100" "013f10", 72);
        QFile picture(m_folder.filePath("endless.jpg"));
        QVERIFY(picture.open(QIODevice::WriteOnly));
        picture.write(QByteArray::fromHex("ffd8" "ffdb004300") + QByteArray(64, 1) + QByteArray::fromHex("ffc2000b08" "13002000" "01011100")
                      + part("ffc40014" "0001", 16) + part("ffc40014" "1001", 15) + part("e0" "ffda0008" "01" "0100" "000000", 77'824)
                      + again.repeated(passes) + QByteArray::fromHex("ffd9"));
        picture.close();
        MpvPlayers players;
        Stage stage("VideoSurface { objectName: 'film'; anchors.fill: parent }", {640, 400});
        auto player = players.create(MediaPlayers::Film);
        stage.driver.item("film").setProperty("player", QVariant::fromValue(player.get()));
        player->open(film(QString("endless%1.mov").arg(passes), {"-i", picture.fileName(), "-map", "1", "-c", "copy"}));
        QVERIFY(waitUntil([&] { return player->state().duration > 0ms; }));
        waitUntil([&] { return player->state().isReady; }, 500);            // it has begun
        const std::weak_ptr<MpvCore> engine = static_cast<MpvPlayer &>(*player).core();
        QElapsedTimer time;
        time.start();
        player.reset();
        stage.window->grabWindow();
        QVERIFY2(time.elapsed() < 10'000, "the window stands still");
        if (passes < 100)
            QVERIFY(waitUntil([&] { return engine.expired(); }));       // though no other film is drawn
    }
};

QTEST_MAIN(VideoSurfaceTest)
#include "video_surface_test.moc"
