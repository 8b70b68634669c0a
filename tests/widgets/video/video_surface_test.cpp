#include "apart/message_socket.h"
#include "kit/turned_film.h"
#include "kit/waiting.h"
#include "kit/window/stage.h"
#include "platform/player/film_player.h"

#include <QElapsedTimer>
#include <QProcess>
#include <QTemporaryDir>
#include <QtEndian>

#include <csignal>
#include <list>
#include <thread>

#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>

using namespace std::chrono_literals;

Q_DECLARE_METATYPE(film::News)

namespace {

QList<int> childrenOf(int process)
{
    QFile file(QString("/proc/%1/task/%1/children").arg(process));
    QList<int> children;
    if (file.open(QIODevice::ReadOnly)) {
        for (const QByteArray &child : file.readAll().simplified().split(' '))
            children.append(child.toInt());
    }
    children.removeAll(0);
    return children;
}

QList<int> playersOf(int process)
{
    const QList<int> loaded = childrenOf(process);
    return loaded.isEmpty() ? QList<int>() : childrenOf(loaded.first());
}

// Gives a player the bytes of a film, once they are there.
struct Line
{
    explicit Line(const QString &path)
    {
        QFile file(path);
        if (file.open(QIODevice::ReadOnly))
            content = file.readAll();
        socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, sockets);
        thread = std::thread(&Line::answer, this);
    }
    ~Line()
    {
        close(sockets[1]);
        thread.join();                                      // the player's end is heard of
        close(sockets[0]);
    }
    void openIn(MediaPlayer &player)
    {
        player.open(sockets[1]);
        close(std::exchange(sockets[1], -1));
    }
    void answer() const
    {
        for (film::Piece piece; recv(sockets[0], &piece, sizeof piece, 0) == sizeof piece;) {
            while (!isThere)
                std::this_thread::sleep_for(5ms);
            const qint64 size = content.size(), from = std::min<qint64>(piece.position, size);
            if (piece.position < 0)
                send(sockets[0], &size, sizeof size, MSG_NOSIGNAL);
            else
                send(sockets[0], content.constData() + from, size_t(std::min<qint64>(piece.most, size - from)), MSG_NOSIGNAL);
        }
    }

    QByteArray content;
    int sockets[2];
    std::atomic<bool> isThere = false;
    std::thread thread;
};

} // namespace

// Says whatever the test writes.
struct TakenOver : PlayerProgram
{
    int start(quint32) override
    {
        int sockets[2];
        socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC | SOCK_NONBLOCK, 0, sockets);
        socket = sockets[1];
        return sockets[0];
    }
    void end(quint32) override { close(std::exchange(socket, -1)); }

    int socket = -1;
};

// Real films, made for the test, in a real window.
class VideoSurfaceTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_folder;

    QString film(const QString &name, const QStringList &options)
    {
        const QString path = m_folder.filePath(name);
        QProcess ffmpeg;
        ffmpeg.start("ffmpeg", QStringList{"-v", "error", "-y", "-f", "lavfi", "-i", "testsrc=size=320x200:rate=25:duration=2"} << options << path);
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

    void beginsWhereItWasSoughtMeanwhile()
    {
        FilmPlayers players;
        const auto player = players.create(MediaPlayers::Film);
        player->play();
        player->open(film("sought.mp4", {"-pix_fmt", "yuv420p"}));
        player->seek(1500ms);
        bool isElsewhere = false;
        connect(player.get(), &MediaPlayer::changed, this, [&] { isElsewhere |= player->state().position > 0ms && player->state().position < 1400ms; });
        QVERIFY(waitUntil([&] { return player->state().hasEnded; }));
        QVERIFY(!isElsewhere);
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

    // Some have others than screens.
    void showsTheFilmsColours_data()
    {
        QTest::addColumn<QString>("filter");
        QTest::addColumn<QStringList>("options");
        QTest::newRow("old television") << "scale=640:480,format=yuv420p" << QStringList{"-color_primaries", "smpte170m"};
        const QString bright = "zscale=pin=709:tin=709:rin=full:min=gbr:m=2020_ncl:p=2020:t=%1:r=limited:npl=203,format=yuv420p10";
        QTest::newRow("telephone") << bright.arg("arib-std-b67") << QStringList{"-color_trc", "arib-std-b67"};
        QTest::newRow("cinema") << bright.arg("smpte2084") << QStringList{"-color_trc", "smpte2084"};
    }
    void showsTheFilmsColours()
    {
        QFETCH(QString, filter);
        QFETCH(QStringList, options);
        FilmPlayers players;
        Stage stage("VideoSurface { objectName: 'film'; anchors.fill: parent }", {640, 400});
        const auto player = players.create(MediaPlayers::SmallFilm);
        player->setCovering(true);
        stage.driver.item("film").setProperty("player", QVariant::fromValue(player.get()));
        const QString path = film(QTest::currentDataTag() + QString(".mp4"), QStringList{"-vf", "lutrgb=r=val/2:g=val/2:b=val/2," + filter} + options);
        player->open(path);
        QVERIFY(waitUntil([&] { return player->state().isReady; }));
        player->play();
        QVERIFY(waitUntil([&] { return player->state().position > 500ms; }));
        const QColor cyan = stage.window->grabWindow().pixelColor(120, 60);
        QVERIFY2(cyan.red() < 40 && std::abs(cyan.green() - 128) < 20 && std::abs(cyan.blue() - 128) < 20, qPrintable(cyan.name()));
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

    void playsWhatStillArrives()
    {
        Line line(film("arriving.mp4", {"-pix_fmt", "yuv420p", "-movflags", "+faststart"}));
        FilmPlayers players;
        const auto player = players.create(MediaPlayers::Film);
        line.openIn(*player);
        player->play();
        QVERIFY(waitUntil([&] { return player->state().isBuffering; }));
        pass(20'000);                                       // it waits for as long as that takes
        QVERIFY(player->state().error.isEmpty());
        line.isThere = true;
        QVERIFY(waitUntil([&] { return player->state().position > 500ms; }));
    }

    void goesOnWhenItIsSeenAgain()
    {
        FilmPlayers players;
        Stage stage("VideoSurface { objectName: 'film'; anchors.fill: parent }", {640, 400});
        const auto player = players.create(MediaPlayers::SmallFilm);
        const auto showIt = [&](MediaPlayer *shown) { stage.driver.item("film").setProperty("player", QVariant::fromValue(shown)); };
        showIt(player.get());
        player->setVolume(0);
        player->setLooping(true);
        player->open(film("again.mp4", {"-pix_fmt", "yuv420p"}));
        player->play();
        QVERIFY(waitUntil([&] { return player->state().position > 100ms; }));
        showIt(nullptr);
        const auto position = player->state().position;
        QVERIFY(waitUntil([&] { return player->state().position != position; }));
        showIt(player.get());
        const QImage before = stage.window->grabWindow();
        QVERIFY(waitUntil([&] { return stage.window->grabWindow() != before; }));
    }

    // Who leafs on meanwhile would see the picture of one film in the place of another.
    void noFilmBeginsForAnother()
    {
        FilmPlayers players;
        Stage stage("VideoSurface { objectName: 'film'; anchors.fill: parent }", {640, 400});
        QQuickItem &place = stage.driver.item("film");
        const auto first = players.create(MediaPlayers::Film), second = players.create(MediaPlayers::Film);
        place.setProperty("player", QVariant::fromValue(first.get()));
        first->open(film("leafed.mp4", {"-pix_fmt", "yuv420p"}));
        QSignalSpy begun(&place, SIGNAL(begun()));
        QVERIFY(waitUntil([&] { return begun.size() == 1; }));
        for (MediaPlayer *player : {second.get(), first.get()})
            place.setProperty("player", QVariant::fromValue(player));
        stage.window->grabWindow();
        place.setProperty("player", QVariant::fromValue(second.get()));
        QCoreApplication::processEvents();
        QCOMPARE(begun.size(), 1);
    }

    void goesOnWithSound_data()
    {
        QTest::addColumn<bool>("isReady");
        QTest::newRow("while it plays") << true;
        QTest::newRow("before it is ready") << false;
    }
    void goesOnWithSound()
    {
        QFETCH(bool, isReady);
        FilmPlayers players;
        Stage stage("VideoSurface { objectName: 'film'; anchors.fill: parent }", {640, 400});
        const auto player = players.create(MediaPlayers::SmallFilm);
        stage.driver.item("film").setProperty("player", QVariant::fromValue(player.get()));
        player->setVolume(0);
        player->seek(1000ms);
        player->open(film("silent.mp4", {"-f", "lavfi", "-i", "sine=duration=2", "-pix_fmt", "yuv420p"}));
        QVERIFY(waitUntil([&] { return !isReady || player->state().isReady; }));
        const QList<int> before = playersOf(getpid());
        player->setVolume(1);
        QVERIFY(waitUntil([&] { return playersOf(getpid()).size() == 1 && playersOf(getpid()) != before && player->state().isReady; }));
        QVERIFY(player->state().position >= 1000ms && !player->state().isPlaying);
        player->play();
        QVERIFY(waitUntil([&] { return player->state().hasEnded; }));
    }

    // What still arrives can be read by one player alone.
    void outlivesAPlayerForItsSoundThatHangs_data()
    {
        QTest::addColumn<bool>("isArriving");
        QTest::newRow("a file") << false;
        QTest::newRow("what still arrives") << true;
    }
    void outlivesAPlayerForItsSoundThatHangs()
    {
        QFETCH(bool, isArriving);
        struct Hanging : PlayerProgram
        {
            int start(quint32 player) override
            {
                int sockets[2];
                if (!std::exchange(isSecond, true))         // the first one is silent
                    return PlayerProgram::start(player);
                socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, sockets);
                silent = sockets[1];
                return sockets[0];
            }
            ~Hanging() override { close(silent); }
            int silent = -1;
            bool isSecond = false;
        };
        const QString path = film("hanging-sound.mp4", {"-pix_fmt", "yuv420p", "-movflags", "+faststart"});
        Line line(path);
        line.isThere = true;
        FilmPlayer player(MediaPlayers::SmallFilm, std::make_shared<Hanging>());
        player.setVolume(0);
        player.setLooping(true);
        if (isArriving)
            line.openIn(player);
        else
            player.open(path);
        player.play();
        QVERIFY(waitUntil([&] { return player.state().position > 0ms; }));
        player.setVolume(1);
        pass(16'000);
        QCOMPARE(player.state().error.isEmpty(), !isArriving);
        const auto position = player.state().position;
        QVERIFY(isArriving || waitUntil([&] { return player.state().position != position; }));
    }

    // What a player dies of harms neither the others nor the next.
    void playsOnBesideDyingPlayers()
    {
        QStringList options{"-frames:v", "1", "-c:v", "mjpeg", "-movflags", "frag_keyframe+empty_moov+default_base_moof"};
        for (int stream = 0; stream < 12; ++stream)
            options += {"-map", "0"};
        const QString endless = film("endless.mp4", options);
        claimPictures(endless, 2'000'000);                  // which takes 700 MB
        const QString ordinary = film("ordinary.mp4", {"-pix_fmt", "yuv420p"});
        FilmPlayers players;
        const auto play = [&](const QString &path) {
            auto player = players.create(MediaPlayers::SmallFilm);
            player->setVolume(0);
            player->setLooping(true);
            player->open(path);
            player->play();
            return player;
        };
        const auto first = play(ordinary), hostile = play(endless);
        QVERIFY(waitUntil([&] { return !hostile->state().error.isEmpty(); }));
        const auto position = first->state().position;
        QVERIFY(waitUntil([&] { return first->state().position != position; }));

        const QList<int> loaded = childrenOf(getpid());     // the process from which all others come
        QCOMPARE(loaded.size(), 1);
        kill(loaded.first(), SIGKILL);
        QVERIFY(waitUntil([&] { return !first->state().error.isEmpty(); }));
        const auto next = play(ordinary);
        QVERIFY(waitUntil([&] { return next->state().position > 100ms; }));
    }

    void tellsWhoIsToBlame_data()
    {
        QTest::addColumn<std::function<void()>>("harm");
        QTest::addColumn<Trial::Blame>("blame");
        const auto end = [](int signal) { return std::function([=] { kill(playersOf(getpid()).value(0), signal); }); };
        QTest::newRow("killed from outside") << end(SIGKILL) << Trial::Perhaps;
        QTest::newRow("crashed") << end(SIGSEGV) << Trial::Surely;
        QTest::newRow("killed with all others") << std::function([] { kill(childrenOf(getpid()).value(0), SIGKILL); }) << Trial::None;
    }
    void tellsWhoIsToBlame()
    {
        QFETCH(std::function<void()>, harm);
        QFETCH(Trial::Blame, blame);
        const QString path = film("innocent.mp4", {"-pix_fmt", "yuv420p"});
        FilmPlayers players;
        const auto player = players.create(MediaPlayers::SmallFilm);
        player->setVolume(0);
        player->open(path);
        QVERIFY(waitUntil([&] { return player->state().isReady; }));
        harm();
        QVERIFY(waitUntil([&] { return !player->state().error.isEmpty(); }));
        QCOMPARE(player->state().blame, blame);
    }

    void blamesNoFilmForAFullMachine_data()
    {
        QTest::addColumn<bool>("hasOthers");
        QTest::newRow("no player has begun yet") << false;
        QTest::newRow("others play") << true;
    }
    void blamesNoFilmForAFullMachine()
    {
        QFETCH(bool, hasOthers);
        const QString path = film("innocent.mp4", {"-pix_fmt", "yuv420p"});
        FilmPlayers players;
        const auto other = players.create(MediaPlayers::SmallFilm), player = players.create(MediaPlayers::SmallFilm);
        if (hasOthers) {
            other->open(path);
            QVERIFY(waitUntil([&] { return other->state().isReady; }));
        }
        rlimit usual;
        getrlimit(RLIMIT_NOFILE, &usual);
        const rlimit full{3, usual.rlim_max};
        setrlimit(RLIMIT_NOFILE, &full);
        player->open(path);
        setrlimit(RLIMIT_NOFILE, &usual);
        QVERIFY(waitUntil([&] { return !player->state().error.isEmpty(); }));
        QCOMPARE(player->state().blame, Trial::None);
        player->open(path);
        QVERIFY(waitUntil([&] { return player->state().isReady; }));
    }

    void waitsForNoPlayerThatHangs()
    {
        FilmPlayers players;
        const auto player = players.create(MediaPlayers::SmallFilm);
        player->setVolume(0);
        player->open(film("hanging.mp4", {"-pix_fmt", "yuv420p"}));
        QVERIFY(waitUntil([&] { return !childrenOf(getpid()).isEmpty(); }));
        kill(childrenOf(getpid()).first(), SIGSTOP);
        pass(14'000);
        QVERIFY(player->state().error.isEmpty());
        pass(2000);
        QVERIFY(!player->state().error.isEmpty());
    }

    // A film may have taken its player over.
    void believesNoPlayer_data()
    {
        QTest::addColumn<film::News>("news");
        QTest::addColumn<int>("count");
        QTest::addColumn<bool>("isHeard");
        constexpr double nothing = std::numeric_limits<double>::quiet_NaN(), endless = std::numeric_limits<double>::infinity();
        constexpr auto state = film::News::State;
        QTest::newRow("no numbers") << film::News{.kind = state, .isReady = 7, .position = nothing, .duration = -endless} << 1 << true;
        QTest::newRow("too large") << film::News{.kind = state, .isReady = 1, .position = endless, .width = ~0U, .height = 1} << 1 << true;
        QTest::newRow("a picture that nobody has asked for") << film::News{.kind = film::News::Picture} << 1 << true;
        QTest::newRow("something else") << film::News{.kind = film::News::Kind(99)} << 1 << true;
        QTest::newRow("without an end") << film::News{.kind = state} << 2000 << false;
    }
    void believesNoPlayer()
    {
        QFETCH(film::News, news);
        QFETCH(int, count);
        QFETCH(bool, isHeard);
        const auto liar = std::make_shared<TakenOver>();
        FilmPlayer player(MediaPlayers::Film, liar);
        player.open(m_folder.path());
        for (int i = 0; i < count && liar->socket >= 0; ++i) {
            send(liar->socket, &news, sizeof news, MSG_NOSIGNAL | MSG_DONTWAIT);
            QCoreApplication::processEvents();
        }
        const MediaPlayer::State &state = player.state();
        QCOMPARE(state.error.isEmpty(), isHeard);
        QVERIFY(state.position >= 0ms && state.position.count() <= std::numeric_limits<int>::max() && state.duration >= 0ms && state.size.isEmpty());
    }

    // What it has been given to draw into it may keep, and fill.
    void givesNoPlayerMemoryWithoutEnd()
    {
        const auto greedy = std::make_shared<TakenOver>();
        FilmPlayer player(MediaPlayers::Film, greedy);
        player.open(m_folder.path());
        player.showIn(this, {1600, 900});
        std::list<PicturePassage> kept;
        size_t bytes = 0;
        for (quint32 size = 600; size < 800; ++size) {
            sendMessage(greedy->socket, film::News{.kind = film::News::State, .isReady = 1, .width = size, .height = size});
            QCoreApplication::processEvents();
            film::Command command;
            for (int handle; receiveMessage(greedy->socket, command, handle);) {
                if (handle < 0 || command.kind != film::Command::Draw)
                    continue;
                bytes += size_t(QFile(QString("/proc/self/fd/%1").arg(handle)).size());
                kept.emplace_back(PicturePassage::Filling, SharedMemory::from(handle)).give();
            }
        }
        QVERIFY2(bytes > 0 && bytes < (256 << 20), qPrintable(QString("%1 MB").arg(bytes >> 20)));
    }

    // Each may ask for half a gigabyte before it shows anything.
    void beginsAFewAtATime()
    {
        struct Silent : PlayerProgram
        {
            int start(quint32) override
            {
                int sockets[2];
                socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, sockets);
                players.push_back(sockets[1]);
                return sockets[0];
            }
            void end(quint32) override {}
            std::vector<int> players;
        };
        const auto program = std::make_shared<Silent>();
        const QString path = film("small.mp4", {"-pix_fmt", "yuv420p"});
        std::list<FilmPlayer> album;
        int begun = 0;
        const auto count = [&] {
            film::Command command;
            for (const int player : program->players) {
                for (ssize_t size; (size = recv(player, &command, sizeof command, MSG_DONTWAIT)) > 0;)
                    begun += size == sizeof command && command.kind == film::Command::Open;
            }
            return begun;
        };
        for (int i = 0; i < 10; ++i)
            album.emplace_back(MediaPlayers::SmallFilm, program).open(path);
        QCOMPARE(count(), 4);
        sendMessage(program->players.front(), film::News{.kind = film::News::State, .isReady = 1});
        QVERIFY(waitUntil([&] { return count() == 5; }));
        album.pop_back();                                   // which still waits
        album.pop_front();
        album.pop_front();
        QVERIFY(waitUntil([&] { return count() == 6; }));
        album.clear();
        for (const int player : program->players)
            close(player);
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
