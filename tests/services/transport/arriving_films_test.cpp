/*
 * Plays films that are still being fetched, with a server whose answers the tests write byte by
 * byte. A Player asks through its FilmReader for bytes from a position, or for the length with
 * position -1, and the answer comes from what ArrivingFilms has fetched so far. Players of one key
 * share a fetch, and a finished film goes to the cache. A test has to take each request from the
 * server with next(), because cleanup fails if one is left over.
 */
#include "kit/film_reader.h"
#include "kit/test_client.h"
#include "services/media/app_cache_manager.h"
#include "services/transport/arriving_films.h"

#include <QTcpServer>
#include <QTcpSocket>

// Takes requests for files, and sends what the test writes.
class FileServer : public QTcpServer
{
public:
    struct Exchange
    {
        QByteArray request;
        // The socket is a child of the server and is not deleted when it disconnects, so tests can
        // still read its state afterwards.
        QTcpSocket *answer;
    };

    FileServer()
    {
        listen(QHostAddress::LocalHost);
        connect(this, &QTcpServer::newConnection, this, [this] {
            QTcpSocket *socket = nextPendingConnection();
            // What one readyRead brings counts as a whole request, which fits short requests
            // without a body. A second request on the same connection becomes an exchange of its
            // own.
            connect(socket, &QTcpSocket::readyRead, this, [=, this] { exchanges.append({socket->readAll(), socket}); });
            connect(socket, &QTcpSocket::disconnected, this, [=, this] {
                // A request that the client gave up before the test took it is forgotten, so it is
                // neither answered nor counted by cleanup.
                exchanges.removeIf([=](const Exchange &exchange) { return exchange.answer == socket; });
            });
        });
    }

    QString origin() const { return QString("http://127.0.0.1:%1").arg(serverPort()); }
    QString video() const { return origin() + "/media/video"; }

    // The next request, once it is there.
    Exchange next()
    {
        // Throws because QVERIFY cannot be used in a function that returns a value.
        if (!waitUntil([&] { return !exchanges.isEmpty(); }))
            throw std::runtime_error("nothing was asked for");
        return exchanges.takeFirst();
    }

    QList<Exchange> exchanges;
};

// What players get of films that are still being fetched.
class ArrivingFilmsTest : public QObject
{
    Q_OBJECT

    FileServer m_server;
    // The order of these members matters: the client needs the server's port, and the films refer
    // to the client's api and to the cache, so they are made last and destroyed first.
    TestClient m_client{m_server.origin(), "secret"};
    Folders m_folders = Folders::below(m_client.home.path(), m_client.home.path());
    AppCacheManager m_cache{m_folders};
    ArrivingFilms m_films{m_client.api, m_cache, m_client.home.filePath("streams")};

    // One watcher of a film, counting how often it is told of a break. The stream refers to the
    // player it belongs to; as a member it is destroyed before the ScriptedPlayer base, so it does
    // not outlive what it talks to.
    struct Player : ScriptedPlayer
    {
        Player(ArrivingFilms &films, const QString &key, const QString &url) : stream(films.play(key, url, *this))
        {
            connect(stream.get(), &FilmStream::broken, this, [this] { ++breaks; });
        }

        const std::unique_ptr<FilmStream> stream;
        const FilmReader film{*this};
        int breaks = 0;
    };
    // The braces build the player in the caller's place. It could not be moved, as its stream is
    // const and refers to its address.
    Player play(const QString &key) { return {m_films, key, m_server.video()}; }

    bool isCached(const QString &key) { return !resultOf(m_cache.findFile(key)).isNull(); }
    // Reads a length, which comes as the eight raw bytes of a qint64 in the machine's own order.
    // An answer of another size gives -1, so an empty one is not mistaken for 0.
    static qint64 number(const QByteArray &bytes)
    {
        qint64 number = -1;
        if (bytes.size() == sizeof number)
            std::memcpy(&number, bytes.data(), sizeof number);
        return number;
    }

private slots:
    void cleanup()
    {
        QCOMPARE(m_server.exchanges.size(), 0);         // nothing was fetched without need
    }

    void playersReadWhatHasArrived()
    {
        // Two players of one film cause one request; a second one would be left over in cleanup.
        const Player one = play("arriving"), other = play("arriving");
        const auto source = m_server.next();
        QVERIFY(source.request.toLower().contains("authorization: bearer secret"));
        // Asks for the length, which cannot be answered before the headers are there.
        one.film.ask(-1);
        rest();
        QVERIFY(!one.film.answer());

        source.answer->write("HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\n012345");
        QCOMPARE(number(one.film.next()), 10);
        // A read gives what has arrived and does not wait for the rest: 6 of 10 bytes, hence the
        // progress of 0.6.
        QCOMPARE(one.film.read(0), "012345");
        QCOMPARE(other.film.read(4, 1), "4");
        QCOMPARE(m_films.progressOf("arriving")->progress(), 0.6);
        // Byte 6 is the first one missing, so this question stays open until "6789" is written.
        one.film.ask(6);
        rest();
        QVERIFY(!one.film.answer());

        source.answer->write("6789");
        QCOMPARE(one.film.next(), "6789");
        QTRY_VERIFY(!m_films.progressOf("arriving"));
        QVERIFY(isCached("arriving"));
        QCOMPARE(other.film.read(2, 3), "234");         // also now that the cache has it
        // Position 10 is the end of a film of 10 bytes, and an empty answer says so.
        QCOMPARE(other.film.read(10), "");
        QCOMPARE(one.breaks + other.breaks, 0);
    }

    void aFilmOfUnknownLengthEndsSomewhere()
    {
        const Player player = play("endless");
        const auto source = m_server.next();
        source.answer->write("HTTP/1.1 200 OK\r\nConnection: close\r\n\r\n01234");
        // Without a Content-Length the length is answered with nothing, at once. When the
        // connection closes, the open question at 5 gets its empty answer and the length is known
        // to be 5.
        QCOMPARE(player.film.read(-1), "");
        QCOMPARE(player.film.read(0), "01234");
        player.film.ask(5);
        source.answer->disconnectFromHost();
        QCOMPARE(player.film.next(), "");
        QCOMPARE(number(player.film.read(-1)), 5);
        QTRY_VERIFY(isCached("endless"));
    }

    // Players look for the index of a film at its end before they show anything.
    void aPlayerFarAheadNeedNotWait()
    {
        const Player player = play("long");
        const auto source = m_server.next();
        source.answer->write("HTTP/1.1 200 OK\r\nContent-Length: 5000004\r\n\r\n0123");
        QCOMPARE(player.film.read(0), "0123");
        // With 4 bytes there, the player asks five million further on. A second request with a
        // range fetches the last 5000004 - 5000000 = 4 bytes while the first goes on.
        player.film.ask(5'000'000);
        const auto rest = m_server.next();
        QVERIFY(rest.request.toLower().contains("range: bytes=5000000-"));
        rest.answer->write("HTTP/1.1 206 Partial Content\r\nContent-Length: 4\r\n\r\nlast");
        QCOMPARE(player.film.next(), "last");
        // Two bytes into "last", and served from what was already fetched: no third request is
        // made.
        QCOMPARE(player.film.read(5'000'002), "st");

        m_films.cancelFetch("long");
        QVERIFY(!m_films.progressOf("long"));
        QTRY_COMPARE(source.answer->state(), QAbstractSocket::UnconnectedState);
        QVERIFY(!isCached("long"));
    }

    void aBreakIsToldToWhoWaitsForMore()
    {
        const Player player = play("broken");
        const auto source = m_server.next();
        source.answer->write("HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\n012345");
        QCOMPARE(player.film.read(0), "012345");
        source.answer->abort();
        QTRY_VERIFY(!m_films.progressOf("broken"));
        // What came before the break can still be read, and a player that gets its bytes hears
        // nothing of it. The break is told when byte 6 is asked for, which will not come.
        QCOMPARE(player.film.read(1, 2), "12");
        QCOMPARE(player.breaks, 0);
        player.film.ask(6);
        QTRY_COMPARE(player.breaks, 1);
        QVERIFY(!player.film.answer() && !isCached("broken"));
        QTRY_VERIFY(QDir(m_client.home.filePath("streams")).isEmpty());

        const Player again = play("broken");
        again.film.ask(0);
        QVERIFY(waitUntil([&] {
            // The list is emptied before the answers are written, so each request is answered once
            // and none is left for cleanup.
            for (const auto &exchange : std::exchange(m_server.exchanges, {}))          // Qt may have asked for the first one again
                exchange.answer->write("HTTP/1.1 403 Forbidden\r\nContent-Length: 2\r\n\r\nno");
            return again.breaks == 1;
        }));
        // The reason is kept with the stream: a refusal by the service can be told from a broken
        // connection.
        QVERIFY_THROWS_EXCEPTION(ApiException, std::rethrow_exception(again.stream->failure()));
    }

    // Both may be told at once: that the player waits, and that nothing comes.
    void aBreakIsToldOnce()
    {
        const Player player = play("broken");
        m_server.next();
        player.film.ask(0);
        // Sleeping blocks the event loop, so the question lies unread until the cancelling is
        // queued as well. rest() then lets both be handled close together.
        QThread::msleep(100);                           // nobody has heard of it yet
        QMetaObject::invokeMethod(this, [&] { m_films.cancelFetch("broken"); }, Qt::QueuedConnection);
        rest();
        QCOMPARE(player.breaks, 1);
    }

    void itsFolderMayBeTidiedUp()
    {
        const QString folder = m_client.home.filePath("streams");
        // The first pass removes the folder, so the second film has to do without the folder the
        // first one left. In both, the open player reads on after the removal.
        for (const QString &key : {QString("before"), QString("after")}) {
            const Player player = play(key);
            m_server.next().answer->write("HTTP/1.1 200 OK\r\nContent-Length: 3\r\n\r\nabc");
            QCOMPARE(player.film.read(0), "abc");
            QTRY_VERIFY(!m_films.progressOf(key));
            QTRY_VERIFY(QDir(folder).removeRecursively());          // the cache may still be taking from it
            QCOMPARE(player.film.read(1), "bc");
        }
    }

    void nothingArrivesOnceItHasEnded_data()
    {
        QTest::addColumn<bool>("isCleared");
        QTest::newRow("signed out") << false;
        QTest::newRow("cache cleared") << true;
    }
    void nothingArrivesOnceItHasEnded()
    {
        QFETCH(bool, isCleared);
        const Player player = play("left");
        const auto source = m_server.next();
        source.answer->write("HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\n012345");
        QCOMPARE(player.film.read(0), "012345");
        player.film.ask(6);
        if (isCleared) {
            // Clearing the cache lets the fetch go on for its player, but the finished film must
            // not enter the cache any more.
            resultOf(m_cache.clearCache());
            source.answer->write("6789");
            QCOMPARE(player.film.next(), "6789");       // who watches it sees it to its end
        } else {
            // Signing out cuts the connection, and the player's open question is neither answered
            // nor reported as a break.
            m_films.endAll();
            QTRY_COMPARE(source.answer->state(), QAbstractSocket::UnconnectedState);
        }
        QTRY_VERIFY(!m_films.progressOf("left"));
        rest();
        QVERIFY(!isCached("left"));
        QCOMPARE(player.breaks, 0);                     // or its player would begin anew
    }

    // What is far ahead is asked for again: until the film itself gets there, minutes may go by.
    void aBreakFarAheadIsNoEnd()
    {
        const Player player = play("uneven");
        const auto source = m_server.next();
        source.answer->write("HTTP/1.1 200 OK\r\nContent-Length: 5000004\r\n\r\n0123");
        QCOMPARE(player.film.read(0), "0123");
        player.film.ask(5'000'000);
        for (int breaks = 0; breaks < 3; ++breaks)          // Qt asks again by itself, but once alone
            m_server.next().answer->abort();
        // The fourth attempt is answered. The first request stays open at 4 of 5000004 bytes all
        // along, which is why the fetch is ended by hand below.
        m_server.next().answer->write("HTTP/1.1 206 Partial Content\r\nContent-Length: 4\r\n\r\nlast");
        QCOMPARE(player.film.next(), "last");
        m_films.end({"uneven"});
    }

    // Who has scrolled past some films need not wait for them.
    void filmsThatWereLeftMakeWay()
    {
        const QStringList keys{"first", "second", "third", "watched"};
        std::optional<Player> watched;
        for (const QString &key : keys) {
            // Replacing the player destroys the one before, so the first three films have no
            // watcher while their fetches go on. "second" has 1 byte of 10, the others 5.
            watched.emplace(m_films, key, m_server.video());
            const QByteArray here(key == "second" ? 1 : 5, 'x');
            m_server.next().answer->write("HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\n" + here);
            QCOMPARE(watched->film.read(0), here);
        }
        // A fifth fetch makes one of the four end: the unwatched film with the fewest bytes.
        const Player next = play("next");
        m_server.next();
        QVERIFY(!m_films.progressOf("second"));             // that had the least to lose
        QVERIFY(m_films.progressOf("first") && m_films.progressOf("third") && m_films.progressOf("watched"));
        m_films.endAll();
    }

    // Whatever has taken over a player asks for anything, and reads no answer.
    void aHostilePlayerHarmsOnlyItself()
    {
        std::optional<Player> player(std::in_place, m_films, "hostile", m_server.video());
        const Player other = play("hostile");
        const auto source = m_server.next();
        source.answer->write("HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\n0123456789");
        QTRY_VERIFY(isCached("hostile"));
        // All of these lie outside a film of 10 bytes, and may bring at most the eight bytes that
        // a length takes.
        for (const qint64 position : {qint64(-2), std::numeric_limits<qint64>::min(), std::numeric_limits<qint64>::max(), qint64(11)})
            QVERIFY(player->film.read(position, ~0U).size() <= qsizetype(sizeof position));
        // The count is cut to the 7 bytes that are left. Added up in 32 bits, 3 + 4294967295 would
        // wrap round to 2.
        QCOMPARE(player->film.read(3, ~0U), "3456789");
        QCOMPARE(player->film.read(3, 0), "");
        int asked = 0;
        // The positions are valid, but no answer is ever read. At some point questions must be
        // turned down, before 10,000 of them have piled up, and the other player must not notice.
        while (player->film.ask(asked % 10, 1))         // until nobody takes them any more
            QVERIFY(++asked < 10'000);
        QCOMPARE(other.film.read(0), "0123456789");
        player.reset();                                 // at once
    }

    void theTokenStaysWithTheService()
    {
        FileServer elsewhere;
        ApiConfig config = ApiConfig::current();
        // Makes the second server an address that the configuration knows, so that the test is
        // about the token and not about where a redirect may lead.
        config.stickerUrl = elsewhere.origin();
        ApiConfig::setCurrent(config);
        const Player player = play("moved");
        const auto source = m_server.next();
        source.answer->write("HTTP/1.1 302 Found\r\nContent-Length: 0\r\nLocation: " + elsewhere.video().toUtf8() + "\r\n\r\n");
        const auto target = elsewhere.next();
        // "secret" is the token that m_client signs its requests with; after the redirect to
        // another port it must be gone.
        QVERIFY(!target.request.contains("secret"));
        target.answer->write("HTTP/1.1 200 OK\r\nContent-Length: 3\r\n\r\nabc");
        QCOMPARE(player.film.read(0), "abc");
    }
};

QTEST_GUILESS_MAIN(ArrivingFilmsTest)
#include "arriving_films_test.moc"
