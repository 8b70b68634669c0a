#include "kit/manual_clock.h"
#include "kit/test_client.h"
#include "services/media/app_cache_manager.h"
#include "services/transport/media_cache_proxy.h"

#include <QNetworkReply>

// Takes requests for files, and sends what the test writes.
class FileServer : public QTcpServer
{
public:
    struct Exchange
    {
        QByteArray request;
        QTcpSocket *answer;
    };

    FileServer()
    {
        listen(QHostAddress::LocalHost);
        connect(this, &QTcpServer::newConnection, this, [this] {
            QTcpSocket *socket = nextPendingConnection();
            connect(socket, &QTcpSocket::readyRead, this, [=, this] { exchanges.append({socket->readAll(), socket}); });
            connect(socket, &QTcpSocket::disconnected, this, [=, this] {
                exchanges.removeIf([=](const Exchange &exchange) { return exchange.answer == socket; });
            });
        });
    }

    QString origin() const { return QString("http://127.0.0.1:%1").arg(serverPort()); }
    QString video() const { return origin() + "/media/video"; }

    // The next request, once it is there.
    Exchange next()
    {
        if (!waitUntil([&] { return !exchanges.isEmpty(); }))
            throw std::runtime_error("nothing was asked for");
        return exchanges.takeFirst();
    }

    QList<Exchange> exchanges;
};

class MediaProxyTest : public QObject
{
    Q_OBJECT

    FileServer m_server;
    TestClient m_client{m_server.origin(), "secret"};
    Folders m_folders = Folders::below(m_client.home.path(), m_client.home.path());
    AppCacheManager m_cache{m_folders};
    MediaCacheProxy m_proxy{m_client.api, m_cache, m_client.home.filePath("streams")};
    QNetworkAccessManager m_network;

    std::unique_ptr<QNetworkReply> play(const QString &address, const QByteArray &range = {})
    {
        QNetworkRequest request{QUrl(address)};
        if (!range.isEmpty())
            request.setRawHeader("Range", range);
        return std::unique_ptr<QNetworkReply>(m_network.get(request));
    }

    bool isCached(const QString &key) { return !resultOf(m_cache.findFile(key)).isNull(); }

    static int status(const std::unique_ptr<QNetworkReply> &reply)
    {
        return reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
    }

private slots:
    void initTestCase()
    {
        QVERIFY(m_proxy.playbackUrl("early", m_server.video()).isNull());
        resultOf(m_proxy.ensureStarted());
    }

    void cleanup()
    {
        QCOMPARE(m_server.exchanges.size(), 0);         // nothing was fetched without need
    }

    void cachedFileIsSentInParts_data()
    {
        QTest::addColumn<QByteArray>("range");
        QTest::addColumn<int>("expected");
        QTest::addColumn<QByteArray>("body");
        QTest::addColumn<QByteArray>("place");
        const auto row = [](const char *name, QByteArray range, int expected, QByteArray body, QByteArray place) {
            QTest::newRow(name) << range << expected << body << place;
        };
        row("whole", "", 200, "0123456789", "");
        row("from the start", "bytes=0-", 206, "0123456789", "bytes 0-9/10");
        row("middle", "bytes=4-7", 206, "4567", "bytes 4-7/10");
        row("last bytes", "bytes=-3", 206, "789", "bytes 7-9/10");
        row("beyond the end", "bytes=8-99", 206, "89", "bytes 8-9/10");
        row("behind the end", "bytes=10-", 416, "", "bytes */10");
        row("backwards", "bytes=7-4", 200, "0123456789", "");
        row("several", "bytes=0-1,4-5", 200, "0123456789", "");
    }

    void cachedFileIsSentInParts()
    {
        QFETCH(QByteArray, range);
        const QString key = "a b+ü&c=%20.mp4";
        QTemporaryFile file;
        QVERIFY(file.open());
        file.write("0123456789");
        file.close();
        resultOf(m_cache.putFile(m_server.video(), file.fileName(), key, "mp4"));
        const auto reply = play(m_proxy.playbackUrl(key, m_server.video()), range);
        QTRY_VERIFY(reply->isFinished());
        QTEST(status(reply), "expected");
        QTEST(reply->readAll(), "body");
        QTEST(reply->rawHeader("Content-Range"), "place");
    }

    void playersReadWhatHasArrived()
    {
        const QString address = m_proxy.playbackUrl("arriving", m_server.video());
        const auto whole = play(address);
        const auto middle = play(address, "bytes=4-7");
        const auto source = m_server.next();
        QVERIFY(source.request.toLower().contains("authorization: bearer secret"));

        source.answer->write("HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\n012345");
        QTRY_COMPARE(whole->bytesAvailable(), 6);
        QTRY_COMPARE(middle->bytesAvailable(), 2);
        const QPointer<MediaDownload> progress = m_proxy.progressOf("arriving");
        QCOMPARE(progress->progress(), 0.6);

        source.answer->write("6789");
        QTRY_VERIFY(whole->isFinished() && middle->isFinished());
        QCOMPARE(whole->readAll(), "0123456789");
        QCOMPARE(middle->readAll(), "4567");
        QCOMPARE(status(middle), 206);
        QTRY_VERIFY(!m_proxy.progressOf("arriving"));
        QVERIFY(isCached("arriving"));

        const auto again = play(address);
        QTRY_VERIFY(again->isFinished());
        QCOMPARE(again->readAll(), "0123456789");
    }

    void partOfAFileOfUnknownLengthWaitsForItsEnd()
    {
        const QString address = m_proxy.playbackUrl("endless", m_server.video());
        const auto whole = play(address, "bytes=0-");
        const auto end = play(address, "bytes=-2");
        const auto source = m_server.next();
        source.answer->write("HTTP/1.1 200 OK\r\nConnection: close\r\n\r\n01234");
        QTRY_COMPARE(whole->bytesAvailable(), 5);
        QCOMPARE(status(whole), 200);
        source.answer->write("56");
        source.answer->disconnectFromHost();
        QTRY_VERIFY(whole->isFinished() && end->isFinished());
        QCOMPARE(whole->readAll(), "0123456");
        QCOMPARE(end->readAll(), "56");
        QCOMPARE(end->rawHeader("Content-Range"), "bytes 5-6/7");
    }

    // Players look for the index of a video at its end before they show anything.
    void aPlayerFarAheadNeedNotWait()
    {
        const auto end = play(m_proxy.playbackUrl("long", m_server.video()), "bytes=5000000-");
        const auto source = m_server.next();
        source.answer->write("HTTP/1.1 200 OK\r\nContent-Length: 5000004\r\n\r\n0123");
        const auto rest = m_server.next();
        QVERIFY(rest.request.toLower().contains("range: bytes=5000000-"));
        rest.answer->write("HTTP/1.1 206 Partial Content\r\nContent-Length: 4\r\n\r\nlast");
        QTRY_VERIFY(end->isFinished());
        QCOMPARE(end->readAll(), "last");

        m_proxy.cancelFetch("long");
        QVERIFY(!m_proxy.progressOf("long"));
        QTRY_COMPARE(source.answer->state(), QAbstractSocket::UnconnectedState);
        QVERIFY(!isCached("long"));
    }

    void aBrokenSourceBreaksTheStreamAndIsAskedAnew()
    {
        const QString address = m_proxy.playbackUrl("broken", m_server.video());
        const auto first = play(address);
        const auto source = m_server.next();
        source.answer->write("HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\n012345");
        QTRY_COMPARE(first->bytesAvailable(), 6);
        source.answer->abort();
        QTRY_VERIFY(first->isFinished());
        QVERIFY(first->error() != QNetworkReply::NoError);
        QVERIFY(!isCached("broken"));
        QVERIFY(!m_proxy.progressOf("broken"));
        rest();                                         // Qt may have asked once more by itself, until it was stopped
        QTRY_VERIFY(QDir(m_client.home.filePath("streams")).isEmpty());

        const auto second = play(address);
        m_server.next().answer->write("HTTP/1.1 403 Forbidden\r\nContent-Length: 2\r\n\r\nno");
        QTRY_VERIFY(second->isFinished());
        QCOMPARE(status(second), 403);
        QVERIFY(!isCached("broken"));
    }

    void nothingArrivesOnceAllHasEnded()
    {
        const auto film = play(m_proxy.playbackUrl("left", m_server.video()));
        const auto source = m_server.next();
        source.answer->write("HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\n012345");
        QTRY_COMPARE(film->bytesAvailable(), 6);
        m_proxy.endAll();
        QVERIFY(!m_proxy.progressOf("left"));
        QTRY_COMPARE(source.answer->state(), QAbstractSocket::UnconnectedState);
        QVERIFY(!film->isFinished());                   // or its player would begin anew
        film->abort();
        QVERIFY(!isCached("left"));

        const auto again = play(m_proxy.playbackUrl("left", m_server.video()));
        m_server.next().answer->write("HTTP/1.1 200 OK\r\nContent-Length: 3\r\n\r\nabc");
        QTRY_VERIFY(again->isFinished());
        QCOMPARE(again->readAll(), "abc");
    }

    void onlyKnownVideosAreServedAndOnlyToThoseWhoKnowThePath()
    {
        const QString address = m_proxy.playbackUrl("known", m_server.video());
        const int secret = address.indexOf('/', 8) + 1;
        for (const QString &wrong : {address + "x", address.left(secret) + address.mid(secret + 1),
                                     address.left(secret) + "?key=known"}) {
            const auto reply = play(wrong);
            QTRY_VERIFY(reply->isFinished());
            QCOMPARE(status(reply), 404);
        }
    }

    void otherProgramsCantUseUpItsConnections()
    {
        ManualClock clock;
        const QUrl address(m_proxy.playbackUrl("known", m_server.video()));
        std::vector<std::unique_ptr<QTcpSocket>> silent(30);
        for (auto &socket : silent) {
            socket = std::make_unique<QTcpSocket>();
            socket->connectToHost(address.host(), quint16(address.port()));
            QTRY_COMPARE(socket->state(), QAbstractSocket::ConnectedState);
        }
        const auto open = [&] {
            return std::count_if(silent.begin(), silent.end(), [](const auto &socket) { return socket->state() == QAbstractSocket::ConnectedState; });
        };
        QTRY_COMPARE(open(), 20);
        clock.advance(std::chrono::seconds(5));
        QTRY_COMPARE(open(), 0);
    }

    void theTokenStaysWithTheService()
    {
        FileServer elsewhere;
        ApiConfig config = ApiConfig::current();
        config.stickerUrl = elsewhere.origin();
        ApiConfig::setCurrent(config);
        const auto reply = play(m_proxy.playbackUrl("moved", m_server.video()));
        const auto source = m_server.next();
        source.answer->write("HTTP/1.1 302 Found\r\nContent-Length: 0\r\nLocation: " + elsewhere.video().toUtf8() + "\r\n\r\n");
        const auto target = elsewhere.next();
        QVERIFY(!target.request.contains("secret"));
        target.answer->write("HTTP/1.1 200 OK\r\nContent-Length: 3\r\n\r\nabc");
        QTRY_VERIFY(reply->isFinished());
        QCOMPARE(reply->readAll(), "abc");
    }
};

QTEST_GUILESS_MAIN(MediaProxyTest)
#include "media_proxy_test.moc"
