#include "database/sql_query.h"
#include "kit/manual_clock.h"
#include "kit/test_client.h"
#include "service/domains/files.h"
#include "service/service.h"
#include "services/media/app_cache_manager.h"
#include "services/media/download_queue.h"
#include "services/media/picture_warmer.h"

#include <QBuffer>
#include <QImage>
#include <QNetworkProxy>

using namespace std::chrono_literals;

// While it lives, the service stands behind this host, too.
class ForeignHost
{
    struct Way : QNetworkProxyFactory
    {
        explicit Way(int port) : port(quint16(port)) {}
        QList<QNetworkProxy> queryProxy(const QNetworkProxyQuery &query) override
        {
            if (query.peerHostName() == QUrl(origin).host())
                return {QNetworkProxy(QNetworkProxy::HttpProxy, "127.0.0.1", port)};
            return {QNetworkProxy::NoProxy};
        }
        const quint16 port;
    };

public:
    static constexpr char origin[] = "http://203.0.113.1";

    explicit ForeignHost(const QString &service) { QNetworkProxyFactory::setApplicationProxyFactory(new Way(QUrl(service).port())); }
    ~ForeignHost() { QNetworkProxyFactory::setApplicationProxyFactory(nullptr); }
};

class AppCacheManagerTest : public QObject
{
    Q_OBJECT

    standin::Service m_service;
    std::unique_ptr<QTemporaryDir> m_home;
    std::unique_ptr<ManualClock> m_clock;
    std::unique_ptr<AppCacheManager> m_cache;
    int m_files = 0;

    Folders folders() const { return Folders::below(m_home->path(), m_home->path()); }
    void open()
    {
        m_cache.reset();
        m_cache = std::make_unique<AppCacheManager>(folders());
    }
    MediaRequest offer(const QByteArray &content = "content")       // of a new file
    {
        const QString path = QString("/media/files/%1.jpg").arg(++m_files);
        m_service.with([&](standin::World &world) { world.files->put(path, content, "image/jpeg"); });
        return {.url = m_service.origin() + path, .key = QString("key %1").arg(m_files)};
    }
    MediaRequest offerElsewhere(const QByteArray &content = "content")      // on the foreign host
    {
        MediaRequest request = offer(content);
        request.url.replace(m_service.origin(), ForeignHost::origin);
        return request;
    }
    QByteArray content(const MediaRequest &request)
    {
        QFile file(resultOf(m_cache->getFile(request)));
        (void)file.open(QIODevice::ReadOnly);
        return file.readAll();
    }
    QString find(const MediaRequest &request) { return resultOf(m_cache->findFile(request.key)); }
    int asked() { return int(m_service.requests("GET", "/media/**").size()); }

private slots:
    void initTestCase() { TestClient client(m_service.start()); }
    void init()
    {
        m_home = std::make_unique<QTemporaryDir>();
        m_clock = std::make_unique<ManualClock>();
        folders().prepare();
        open();
        m_service.forgetRequests();
    }
    void cleanup()
    {
        m_cache.reset();
        m_clock.reset();
    }

    void fetchesAFileOnceAndKeepsIt()
    {
        MediaRequest one = offer(QByteArray(300'000, 'x')), other = one;
        qint64 received = 0, size = 0;
        other.progress = [&](qint64 bytes, std::optional<qint64> all) { received = bytes, size = all.value_or(0); };
        const auto first = m_cache->getFile(one), second = m_cache->getFile(other);
        QVERIFY(waitUntil([&] { return first.isReady() && second.isReady(); }));
        QCOMPARE(asked(), 1);
        QVERIFY(received > 0);
        QCOMPARE(size, 300'000);

        open();
        QCOMPARE(content(one).size(), 300'000);
        QVERIFY(find(one).endsWith(".jpg"));
        QCOMPARE(asked(), 1);
        QVERIFY(QFile::remove(find(one)));
        QVERIFY(find(one).isNull());
        QCOMPARE(content(one).size(), 300'000);
        QCOMPARE(asked(), 2);
    }

    void stopsWhatNobodyWantsAnyMore()
    {
        auto &media = m_service.on("GET", "/media/**").hold();
        std::stop_source one, other;
        MediaRequest request = offer();
        request.stop = one.get_token();
        const auto first = m_cache->getFile(request);
        request.stop = other.get_token();
        const auto second = m_cache->getFile(request);
        QVERIFY(waitUntil([&] { return media.waiting() == 1; }));
        rest();                                                     // until the second one waits for it, too
        one.request_stop();
        rest();
        QVERIFY(!first.isReady() && !second.isReady());
        other.request_stop();
        QVERIFY(waitUntil([&] { return first.isReady() && second.isReady(); }));
        media.remove();
        media.release();
        QVERIFY(find(request).isNull());
        request.stop = {};
        QCOMPARE(content(request), "content");
    }

    void fetchesAnewWhatTheServiceMayHaveChanged_data()
    {
        QTest::addColumn<QByteArray>("name");
        QTest::addColumn<QByteArray>("value");
        QTest::addColumn<qint64>("seconds");                        // for which the file stays valid
        QTest::newRow("an age") << QByteArray("Cache-Control") << QByteArray("public, max-age=600") << 600ll;
        QTest::newRow("never") << QByteArray("Cache-Control") << QByteArray("no-cache") << 0ll;
        QTest::newRow("a date") << QByteArray("Expires")
                                << QLocale::c().toString(QDateTime(QDate(2026, 1, 15), QTime(12, 30)).toUTC(),
                                                         "ddd, dd MMM yyyy hh:mm:ss 'GMT'").toLatin1() << 1800ll;
        QTest::newRow("nothing said") << QByteArray("X-Other") << QByteArray("1") << 30 * 86400ll;
    }
    void fetchesAnewWhatTheServiceMayHaveChanged()
    {
        QFETCH(QByteArray, name);
        QFETCH(QByteArray, value);
        QFETCH(qint64, seconds);
        auto &rule = m_service.on("GET", "/media/**").change([=](standin::Answer &answer) { answer.headers = {{name, value}}; });
        MediaRequest request = offer();
        QCOMPARE(content(request), "content");
        if (seconds > 0) {
            m_clock->advance(std::chrono::seconds(seconds) - 1s);
            content(request);
            QCOMPARE(asked(), 1);
            m_clock->advance(1s);
        }
        content(request);
        QCOMPARE(asked(), 2);
        rule.remove();
    }

    void showsAnOldCopyAtOnceAndRenewsIt()
    {
        MediaRequest request = offer("old");
        request.isForView = true;
        content(request);
        m_service.with([&](standin::World &world) { world.files->put(QUrl(request.url).path(), "new", "image/jpeg"); });
        m_clock->advance(2h);
        auto &slow = m_service.on("GET", "/media/**").hold();
        QCOMPARE(content(request), "old");
        QVERIFY(waitUntil([&] { return slow.waiting() == 1; }));
        slow.remove();
        slow.release();
        QVERIFY(waitUntil([&] { return content(request) == "new"; }));

        m_clock->advance(2h);
        m_service.stop();
        QCOMPARE(content(request), "new");                          // as without a network
        m_service.start();
    }

    void decodesAnOldCopyAhead()
    {
        QImage picture(40, 20, QImage::Format_RGB32);
        picture.fill(Qt::blue);
        QBuffer file;
        picture.save(&file, "PNG");
        const MediaRequest request = offer(file.data());
        content(request);
        m_clock->advance(2h);
        m_service.stop();                                           // as without a network
        PictureWarmer warmer(*m_cache);
        QVERIFY(warmer.warm(request.url, request.key, 40));
        rest();
        m_service.start();
        QCOMPARE(PictureWarmer::take(request.url, {10, 10}).size(), QSize(20, 10));
    }

    void asksForADeadFileOnceInAWhile()
    {
        const MediaRequest request{.url = m_service.origin() + "/media/gone.jpg"};
        const auto asked = [this] { return m_service.requests("GET", "/media/gone.jpg").size(); };
        QCOMPARE(failureOf<ApiException>(m_cache->getFile(request)).status, 404);
        QCOMPARE(failureOf<ApiException>(m_cache->getFile(request)).message, "Файла нет на сервере (запомнено)");
        QCOMPARE(asked(), 1);
        m_clock->advance(2min);
        QCOMPARE(failureOf<ApiException>(m_cache->getFile(request)).status, 404);
        QCOMPARE(asked(), 2);
    }

    void keepsNoPageInThePlaceOfAPictureOrFilm()
    {
        for (const auto kind : {DownloadKind::Picture, DownloadKind::Media}) {
            MediaRequest file = offer();
            file.kind = kind;
            m_service.on("GET", "/media/**").once().answer(200, "<html>", "text/html");
            failureOf<TransportException>(m_cache->getFile(file));
            QVERIFY(find(file).isNull());
            QCOMPARE(content(file), "content");
        }
    }

    void endsWhatIsTooLarge()
    {
        MediaRequest emoji = offer(QByteArray(3 << 20, 'x'));
        emoji.kind = DownloadKind::Emoji;
        failureOf<TransportException>(m_cache->getFile(emoji));
        QVERIFY(find(emoji).isNull());
        emoji.kind = DownloadKind::Picture;
        QCOMPARE(content(emoji).size(), 3 << 20);

        const ForeignHost host(m_service.origin());
        MediaRequest picture = offer(QByteArray(6 << 20, 'x'));
        QCOMPARE(content(picture).size(), 6 << 20);
        picture.url.replace(m_service.origin(), ForeignHost::origin);
        picture.key = "a stranger's";
        failureOf<TransportException>(m_cache->getFile(picture));
    }

    void fetchesTenAtOnce()
    {
        auto &slow = m_service.on("GET", "/media/**").hold();
        std::vector<QCoro::Task<QString>> files;
        for (int i = 0; i < 12; ++i)
            files.push_back(m_cache->getFile(offer()));
        QVERIFY(waitUntil([&] { return slow.waiting() == 10; }));
        slow.releaseNewest();
        QVERIFY(waitUntil([&] { return slow.count() == 11; }));
        slow.remove();
        slow.release();
        QVERIFY(waitUntil([&] { return std::all_of(files.begin(), files.end(), [](auto &file) { return file.isReady(); }); }));
    }

    // Ten that bring a byte now and then, and never end.
    void slowHostsKeepNothingElseAway()
    {
        const ForeignHost host(m_service.origin());
        auto &slow = m_service.on("GET", "/media/**").pace(1, 20);
        std::vector<QCoro::Task<QString>> files;
        QList<qint64> received(10);
        std::stop_source left;
        for (qint64 &bytes : received) {
            MediaRequest request = offerElsewhere();
            const QString path = QUrl(request.url).path();
            m_service.with([&](standin::World &world) { world.files->put(path, QByteArray(100'000, 'x'), "image/jpeg"); });
            request.progress = [&bytes](qint64 now, std::optional<qint64>) { bytes = now; };
            request.stop = left.get_token();
            files.push_back(m_cache->getFile(request));
        }
        const auto goOn = [&] {
            received.fill(0);
            return waitUntil([&] { return !received.contains(0); });
        };
        QVERIFY(goOn());
        slow.remove();
        QCOMPARE(content(offer()), "content");

        const auto next = m_cache->getFile(offerElsewhere());
        m_clock->advance(29s);
        QVERIFY(goOn());
        QVERIFY(!next.isReady());
        m_clock->advance(1s);
        QVERIFY(waitUntil([&] { return next.isReady(); }));
        QVERIFY(waitUntil([&] { return files[0].isReady(); }));     // once more, on a line that isn't slow any more
        QCOMPARE(std::count_if(files.begin(), files.end(), [](auto &file) { return file.isReady(); }), 1);
        left.request_stop();
        QVERIFY(waitUntil([&] { return std::all_of(files.begin(), files.end(), [](auto &file) { return file.isReady(); }); }));
    }

    void forgetsWhatIsNotUsed()
    {
        const MediaRequest used = offer(), forgotten = offer();
        content(used);
        const QString path = resultOf(m_cache->getFile(forgotten));
        m_clock->advance(20 * 24h);
        QVERIFY(!find(used).isNull());
        m_clock->advance(11 * 24h);
        QVERIFY(!find(used).isNull());
        QVERIFY(find(forgotten).isNull());
        QVERIFY(!QFile::exists(path));
    }

    void removesByKey()
    {
        const MediaRequest picture = offer(), video = offer(), pruned = offer();
        content(picture);
        const QString path = resultOf(m_cache->getFile(video)), copy = path + ".mp4";
        QVERIFY(QFile::copy(path, copy));
        QVERIFY(QFile::remove(resultOf(m_cache->getFile(pruned))));
        QCOMPARE(resultOf(m_cache->removeKeys({video.key, pruned.key, "unknown"})), 1);
        QVERIFY(!QFile::exists(path) && !QFile::exists(copy));
        QVERIFY(find(video).isNull());
        QVERIFY(!find(picture).isNull());

        auto &slow = m_service.on("GET", "/media/**").once().hold();
        const MediaRequest late = offer();
        const auto fetching = m_cache->getFile(late);
        QVERIFY(waitUntil([&] { return slow.waiting() == 1; }));
        resultOf(m_cache->removeKeys({late.key}));
        slow.release();
        QVERIFY(waitUntil([&] { return fetching.isReady(); }));
        QVERIFY(find(late).isNull());
    }

    void staysWithinItsRoom()
    {
        const auto age = [](const QString &path, int days) {
            QFile file(path);
            return file.open(QIODevice::ReadWrite) && file.setFileTime(QDateTime::currentDateTime().addDays(-days), QFile::FileModificationTime);
        };
        QCOMPARE(resultOf(m_cache->getCacheSizeBytes()), 0);
        const MediaRequest newer = offer(QByteArray(1 << 19, 'n')), older = offer(QByteArray(1 << 19, 'o'));
        QVERIFY(age(resultOf(m_cache->getFile(newer)), 1));
        QVERIFY(age(resultOf(m_cache->getFile(older)), 2));
        resultOf(m_cache->setMaxSizeMB(1));
        QCOMPARE(resultOf(m_cache->getCacheSizeBytes()), 1 << 20);
        const MediaRequest newest = offer("1");
        content(newest);
        QVERIFY(waitUntil([&] { return find(older).isNull(); }));
        QCOMPARE(resultOf(m_cache->getCacheSizeBytes()), (1 << 19) + 1);
        const MediaRequest film = offer(QByteArray(2 << 20, 'f'));
        content(film);
        QVERIFY(waitUntil([&] { return find(newer).isNull(); }));
        QVERIFY(!find(film).isNull());                      // somebody is about to see it

        resultOf(m_cache->clearCache());
        QCOMPARE(resultOf(m_cache->getCacheSizeBytes()), 0);
        QVERIFY(find(newer).isNull());
        content(newer);
        QVERIFY(!find(newer).isNull());

        auto &slow = m_service.on("GET", "/media/**").once().hold();
        const MediaRequest late = offer();
        const auto fetching = m_cache->getFile(late);
        QVERIFY(waitUntil([&] { return slow.waiting() == 1; }));
        resultOf(m_cache->clearCache());
        slow.release();
        QVERIFY(waitUntil([&] { return fetching.isReady(); }));
        QVERIFY(find(late).isNull());

        auto &first = m_service.on("GET", "/media/**").once().hold();
        const MediaRequest wanted = offer();
        const auto before = m_cache->getFile(wanted);
        QVERIFY(waitUntil([&] { return first.waiting() == 1; }));
        resultOf(m_cache->clearCache());
        QCOMPARE(content(wanted), "content");               // by a download of its own
        first.release();
        QVERIFY(waitUntil([&] { return before.isReady(); }));
    }

    // Strangers can send as many of them as they like.
    void otherHostsPushOutOnlyTheirOwnPictures()
    {
        const ForeignHost host(m_service.origin());
        const MediaRequest own = offer(QByteArray(9 << 20, 'o'));
        content(own);
        resultOf(m_cache->setMaxSizeMB(10));
        for (int i = 0; i < 20; ++i)
            QCOMPARE(content(offerElsewhere(QByteArray(1 << 19, 'x'))).size(), 1 << 19);
        QVERIFY(waitUntil([&] { return resultOf(m_cache->getCacheSizeBytes()) <= 10 << 20; }));
        QVERIFY(!find(own).isNull());
        const MediaRequest large = offerElsewhere(QByteArray(2 << 20, 'x'));
        content(large);
        QVERIFY(waitUntil([&] { return resultOf(m_cache->getCacheSizeBytes()) == 11 << 20; }));
        QVERIFY(!find(large).isNull());                     // somebody is about to see it

        SQLite::Database index((folders().cache + "/koltaImageCache.db").toStdString(), SQLite::OPEN_READWRITE);
        index.exec("WITH RECURSIVE counted (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM counted WHERE n < 50000)"
                   " INSERT INTO files SELECT n, 'strangers/' || n, 0, 1 << 60 FROM counted");
        m_clock->advance(2h);
        QVERIFY(!find(own).isNull());
    }

    void otherHostsDoNotLearnOfEachLook()
    {
        const ForeignHost host(m_service.origin());
        auto &rule = m_service.on("GET", "/media/**").change([](standin::Answer &answer) { answer.headers = {{"Cache-Control", "no-cache"}}; });
        MediaRequest picture = offerElsewhere();
        picture.isForView = true;
        content(picture);
        content(picture);
        rest();
        QCOMPARE(asked(), 1);
        rule.remove();
        m_service.on("GET", "/media/**").once().answer(500);
        m_clock->advance(29 * 24h);
        content(picture);
        m_clock->advance(24h);
        content(picture);
        QVERIFY(waitUntil([&] { return asked() == 2; }));
        content(picture);
        rest();
        QCOMPARE(asked(), 2);

        const MediaRequest refused = offerElsewhere();
        m_service.on("GET", "/media/**").once().answer(503);
        for (int look = 0; look < 2; ++look)
            failureOf<ApiException>(m_cache->getFile(refused));
        QCOMPARE(asked(), 3);
        m_clock->advance(24h);
        QCOMPARE(content(refused), "content");
    }

    void beginsADamagedIndexAnew()
    {
        const MediaRequest request = offer();
        content(request);
        m_cache.reset();
        QFile index(folders().cache + "/koltaImageCache.db");
        QVERIFY(index.open(QIODevice::WriteOnly));
        index.write(QByteArray(8192, 'x'));
        index.close();
        open();
        QCOMPARE(content(request), "content");
        QCOMPARE(asked(), 2);
        QVERIFY(!find(request).isNull());
    }

    // As on a full disk.
    void findsFilesAlsoWhileNothingCanBeNoted()
    {
        const MediaRequest request = offer();
        content(request);
        SQLite::Database index((folders().cache + "/koltaImageCache.db").toStdString(), SQLite::OPEN_READWRITE);
        index.exec("CREATE TRIGGER full_disk BEFORE UPDATE ON files BEGIN SELECT RAISE(ABORT, 'full'); END");
        m_clock->advance(2h);
        QVERIFY(!find(request).isNull());
    }

    void keepsTheSendersOwnFileApart()
    {
        const QString path = m_home->filePath("mine.mp4");
        QFile mine(path);
        QVERIFY(mine.open(QIODevice::WriteOnly));
        mine.write("before");
        mine.close();
        resultOf(m_cache->putFile("http://host/1", path, "mine", "mp4"));
        QVERIFY(mine.open(QIODevice::WriteOnly));
        mine.write("after");
        mine.close();
        QCOMPARE(content({.url = "http://host/1", .key = "mine"}), "before");
    }

    void downloadsThreeWholeFilesAtOnce()
    {
        DownloadQueue queue;
        QList<Deferred<int>> downloads(5);
        QList<int> begun;
        std::vector<QCoro::Task<int>> results;
        for (int i = 0; i < 5; ++i) {
            results.push_back(queue.enqueue<int>([&, i] {
                begun.append(i);
                return downloads[i].task();
            }));
        }
        QCOMPARE(begun, (QList<int>{0, 1, 2}));
        downloads[1].fail(std::make_exception_ptr(std::runtime_error("broken")));
        QCOMPARE(begun, (QList<int>{0, 1, 2, 3}));
        downloads[0].resolve(7);
        QCOMPARE(begun.size(), 5);
        QCOMPARE(resultOf(std::move(results[0])), 7);
        failureOf<std::runtime_error>(std::move(results[1]));
    }
};

QTEST_GUILESS_MAIN(AppCacheManagerTest)
#include "app_cache_manager_test.moc"
