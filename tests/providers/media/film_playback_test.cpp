#include "kit/film_reader.h"
#include "kit/manual_clock.h"
#include "kit/test_account.h"
#include "kit/test_providers.h"
#include "platform/player/scripted_player.h"
#include "providers/media/film_playback.h"
#include "service/domains/files.h"
#include "services/media/media_file_cache.h"
#include "services/transport/arriving_films.h"
#include "utils/unreadable_pictures.h"

using namespace std::chrono_literals;

// Where films come from, and what becomes of them when the way breaks.
class FilmPlaybackTest : public QObject
{
    Q_OBJECT

    std::optional<ManualClock> m_clock;
    std::unique_ptr<standin::Service> m_service;
    std::unique_ptr<TestAccount> m_account;
    std::unique_ptr<TestProviders> m_providers;
    ScriptedPlayers m_players;
    std::unique_ptr<FilmServices> m_services;
    Film m_film;

    static constexpr FilmPlayback::Manner manner{.attempts = 3, .waitsItsTurn = true, .name = "test"};

    ScriptedPlayer *player() { return m_players.all.isEmpty() ? nullptr : m_players.all.last().data(); }
    bool opens(const QString &what)         // a player was made for it
    {
        return waitUntil([&] { return player() && player()->source.contains(what); });
    }
    bool streams() { return waitUntil([&] { return player() && player()->stream >= 0; }); }        // while it still arrives
    void makeReady() { player()->change([](auto &state) { state.isReady = true; }); }
    void fail(const char *error) { player()->change([=](auto &state) { state.error = error; }); }
    void cache() { resultOf(m_providers->all.media.getFile({.url = m_film.url, .key = m_film.key, .kind = DownloadKind::File})); }

private slots:
    void init()
    {
        m_clock.emplace();
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_account = std::make_unique<TestAccount>(*m_service, m_service->addUser("Anna"));
        m_account->open();
        m_providers = std::make_unique<TestProviders>(*m_account);
        SessionProviders &all = m_providers->all;
        m_services = std::make_unique<FilmServices>(all.api, all.media, all.arrivingFilms, m_players);
        m_service->with([](standin::World &world) { world.files->put("/media/films/a.mp4", QByteArray(50'000, 'f'), "video/mp4"); });
        m_film = {m_service->origin() + "/media/films/a.mp4", "kolta_media_films/a.mp4", 50'000};
    }
    void cleanup()
    {
        m_services.reset();
        m_players.all.clear();
        m_providers.reset();
        m_account.reset();
        m_service.reset();
        m_clock.reset();
    }

    void comesAsItPlaysThenFromTheCache()
    {
        FilmPlayback playback(*m_services, m_film, manner);
        playback.load();
        QVERIFY(streams());
        QCOMPARE(playback.phase(), FilmPlayback::Loading);
        makeReady();
        QCOMPARE(playback.phase(), FilmPlayback::Ready);
        QVERIFY(playback.isStreaming());
        playback.release();

        cache();
        playback.load();
        QVERIFY(opens(m_account->machine.machine.folders.cache));
        QVERIFY(!playback.isStreaming());
    }

    void goesOnWhereTheStreamBroke()
    {
        FilmPlayback playback(*m_services, m_film, manner);
        playback.load();
        QVERIFY(streams());
        makeReady();
        player()->seek(83s);
        fail("gone");
        QVERIFY(waitUntil([&] { return player() && player()->source.startsWith('/'); }));
        QCOMPARE(player()->sought, 83s);
        makeReady();
        QCOMPARE(playback.phase(), FilmPlayback::Ready);
    }

    void givesUpAfterItsAttempts()
    {
        m_service->on("GET", "/media/films/*").pauseAfter(10'000);
        FilmPlayback playback(*m_services, m_film, manner);
        playback.load();
        QVERIFY(streams());
        m_service->on("GET", "/media/films/*").answer(503);
        fail("no film");
        for (int attempt = 1; attempt < manner.attempts; ++attempt) {
            QVERIFY(!playback.player());
            QCOMPARE(playback.phase(), FilmPlayback::Loading);
            m_clock->advance(attempt * 2000ms);
            QVERIFY(waitUntil([&] { return !playback.error().isEmpty(); }));
        }
        QCOMPARE(playback.phase(), FilmPlayback::Failed);
    }

    void playsWhatHasArrivedBeforeTheBreak()
    {
        m_service->on("GET", "/media/films/*").once().pace(10'000, 1).breakAfter(20'000);
        FilmPlayback playback(*m_services, m_film, manner);
        playback.load();
        QVERIFY(streams());
        makeReady();
        player()->play();
        FilmReader(*player()).ask(40'000);
        QVERIFY(waitUntil([&] { return !m_providers->all.arrivingFilms.progressOf(m_film.key); }));
        rest();
        for (const milliseconds position : {500ms, 1000ms, 1500ms}) {
            player()->change([=](auto &state) { state.position = position; });
            m_clock->advance(500ms);
            QVERIFY(playback.isStreaming());
        }
        m_clock->advance(500ms);
        QVERIFY(opens(m_account->machine.machine.folders.cache));
        QCOMPARE(player()->sought, 1500ms);
    }

    // The player says so as soon as it misses something, not when the line breaks.
    void fetchesTheWholeFilmWhenItsWayBreaks()
    {
        m_service->on("GET", "/media/films/*").once().answer(503);
        FilmPlayback playback(*m_services, m_film, manner);
        playback.load();
        QVERIFY(streams());
        FilmReader(*player()).ask(0);
        QVERIFY(waitUntil([&] { return !playback.player(); }));
        m_clock->advance(2s);
        QVERIFY(opens(m_account->machine.machine.folders.cache));
        makeReady();
        QCOMPARE(playback.phase(), FilmPlayback::Ready);
    }

    // Five seconds after a film has gone from view its player is gone, too.
    void outOfViewIsOutOfMemory()
    {
        cache();
        FilmPlayback playback(*m_services, m_film, {.isInBubble = true, .name = "test"});
        playback.load();
        QVERIFY(opens(m_account->machine.machine.folders.cache));
        makeReady();
        player()->seek(42s);
        playback.setSeen(false);
        m_clock->advance(4s);
        playback.setSeen(true);
        m_clock->advance(10s);
        QCOMPARE(playback.phase(), FilmPlayback::Ready);
        playback.setSeen(false);
        m_clock->advance(5s);
        QVERIFY(waitUntil([&] { return !player(); }));
        QCOMPARE(playback.phase(), FilmPlayback::Resting);

        playback.loadAnew();                                // pressed where little of it can be seen
        QVERIFY(waitUntil([&] { return player(); }));
        makeReady();
        m_clock->advance(5s);
        QVERIFY(waitUntil([&] { return !player(); }));

        playback.setSeen(true);
        playback.load();
        QVERIFY(waitUntil([&] { return player(); }));
        QCOMPARE(player()->sought, 42s);
        makeReady();
    }

    void bubblesGoOnAlsoAfterTheyWereScrolledAway()
    {
        cache();
        constexpr FilmPlayback::Manner inBubble{.isInBubble = true, .name = "test"}, inViewer{.name = "test"};
        const auto startOf = [&](const FilmPlayback::Manner &manner) {
            FilmPlayback playback(*m_services, m_film, manner);
            playback.load();
            const bool isThere = waitUntil([&] { return playback.player(); });
            const auto start = isThere ? player()->sought : -1s;
            makeReady();
            player()->seek(start + 42s);
            return start;
        };
        QCOMPARE(startOf(inBubble), 0s);
        QCOMPARE(startOf(inBubble), 42s);
        QCOMPARE(startOf(inViewer), 0s);
        QCOMPARE(startOf(inBubble), 84s);
    }

    // A whole download may arrive, but gets no player.
    void whatArrivesUnseenWaits()
    {
        FilmPlayback playback(*m_services, m_film, {.isStreamed = false, .name = "test"});
        auto &film = m_service->on("GET", "/media/films/*").hold();
        playback.load();
        QVERIFY(waitUntil([&] { return playback.phase() == FilmPlayback::Downloading && film.waiting() > 0; }));
        playback.setSeen(false);
        m_clock->advance(5s);
        QCOMPARE(playback.phase(), FilmPlayback::Downloading);
        film.release();
        QVERIFY(waitUntil([&] { return playback.phase() == FilmPlayback::Resting; }));
        QVERIFY(m_players.all.isEmpty());
        QVERIFY(!resultOf(m_providers->all.media.findFile(m_film.key)).isNull());
    }

    void aPlayerThatDiesIsTheEndOfItsFilm()
    {
        cache();
        constexpr FilmPlayback::Manner inBubble{.isInBubble = true, .name = "test"};
        FilmPlayback playback(*m_services, m_film, inBubble);
        playback.load();
        QVERIFY(opens(m_account->machine.machine.folders.cache));
        makeReady();
        player()->seek(42s);
        fail("gone");
        QCOMPARE(playback.phase(), FilmPlayback::Failed);
        FilmPlayback next(*m_services, m_film, inBubble);       // the chat was opened anew
        next.load();
        QVERIFY(waitUntil([&] { return next.player(); }));
        QCOMPARE(player()->sought, 0s);                     // not where the one before has died
        makeReady();
        QCOMPARE(next.phase(), FilmPlayback::Ready);
        playback.loadAnew();
        QVERIFY(waitUntil([&] { return playback.player(); }));
        makeReady();
        QCOMPARE(playback.phase(), FilmPlayback::Ready);
    }

    void triesNoFilmAgainThatIsThere()
    {
        FilmPlayback playback(*m_services, m_film, manner);
        playback.load();
        QVERIFY(streams());
        fail("broken");
        m_clock->advance(2s);
        QVERIFY(opens(m_account->machine.machine.folders.cache));
        fail("too large");
        QCOMPARE(playback.phase(), FilmPlayback::Failed);
        QCOMPARE(playback.error(), "too large");
        QVERIFY(UnreadablePictures::has(m_film.url));       // nor by itself, where it is seen again
    }

    // Its player may have ended for another reason, or never have begun.
    void triesAgainWhatMayBeInnocent_data()
    {
        QTest::addColumn<Trial::Blame>("blame");
        QTest::addColumn<int>("players");
        QTest::addColumn<bool>("isUnreadable");
        QTest::newRow("no process is left for it") << Trial::None << 3 << false;
        QTest::newRow("something kills it") << Trial::Perhaps << 3 << true;
        QTest::newRow("it dies of the film") << Trial::Surely << 1 << true;
    }
    void triesAgainWhatMayBeInnocent()
    {
        QFETCH(Trial::Blame, blame);
        QFETCH(int, players);
        cache();
        m_film.url += QTest::currentDataTag();
        FilmPlayback playback(*m_services, m_film, {.name = "test"});
        playback.load();
        for (int i = 1; i <= players; ++i) {
            QCOMPARE(playback.phase(), FilmPlayback::Loading);
            m_clock->advance(5s);
            QVERIFY(waitUntil([&] { return playback.player(); }));
            QCOMPARE(player()->sought, i == 1 ? 0s : 42s);
            makeReady();
            player()->seek(42s);
            player()->change([=](auto &state) {
                state.error = "gone";
                state.blame = blame;
            });
        }
        QCOMPARE(playback.phase(), FilmPlayback::Failed);
        QTEST(UnreadablePictures::has(m_film.url), "isUnreadable");
    }

    void staysAwayOnceReleased()
    {
        FilmPlayback playback(*m_services, m_film, manner);
        playback.load();
        QVERIFY(streams());
        fail("broken");
        QCOMPARE(playback.phase(), FilmPlayback::Loading);  // it would be tried again
        playback.release();
        m_clock->advance(10s);
        QCOMPARE(playback.phase(), FilmPlayback::Resting);
    }

    void aCancelledDownloadLeavesItsPlace()
    {
        auto &films = m_service->on("GET", "/media/films/*").hold();
        std::vector<std::unique_ptr<FilmPlayback>> playbacks;
        for (int i = 0; i < 5; ++i) {
            Film film = m_film;
            film.key += QString::number(i);
            film.url += QStringLiteral("?%1").arg(i);
            playbacks.push_back(std::make_unique<FilmPlayback>(*m_services, film, manner));
            playbacks.back()->load();
            QVERIFY(waitUntil([&] { return playbacks.back()->player(); }));
            fail("broken");          // from now on the whole film is wanted
            m_clock->advance(2s);
        }
        QVERIFY(waitUntil([&] { return playbacks[2]->phase() == FilmPlayback::Downloading && playbacks[3]->phase() == FilmPlayback::Queued
                                        && playbacks[4]->phase() == FilmPlayback::Queued; }));
        playbacks[4]->release();
        playbacks[0]->release();
        QVERIFY(waitUntil([&] { return playbacks[3]->phase() == FilmPlayback::Downloading; }));
        films.release();
        QVERIFY(waitUntil([&] {
            films.release();                                // whatever is asked for meanwhile
            return playbacks[1]->player() && playbacks[2]->player() && playbacks[3]->player();
        }));
        QCOMPARE(playbacks[4]->phase(), FilmPlayback::Resting);         // its turn has come and gone
        QVERIFY(resultOf(m_providers->all.media.findFile(playbacks[0]->film().key)).isNull());         // and nothing more came of this
    }
};

QTEST_GUILESS_MAIN(FilmPlaybackTest)
#include "film_playback_test.moc"
