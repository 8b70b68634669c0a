/*
 * Checks how pictures get from a cache through the "media" image provider to the QML items that
 * show them. Some tests build a Stage, register the provider, set addresses on items and look at
 * their status and pixels; others ask the provider directly and wait for the response to finish.
 * Behind it stands either the real cache with a local service or a scripted one that knows a few
 * files and records what it is asked for. Much of it concerns timing and limits: cancelled,
 * failed, late and oversized pictures, and how often one is requested.
 */
#include "kit/test_client.h"
#include "kit/test_media.h"
#include "kit/window/stage.h"
#include "screens/media/media_image_provider.h"
#include "service/domains/files.h"
#include "service/samples/picture.h"
#include "service/service.h"
#include "services/media/app_cache_manager.h"
#include "services/media/picture_warmer.h"

#include <QBuffer>
#include <QPainter>
#include <QSemaphore>
#include <QThreadPool>

#include <sys/resource.h>

class MediaImageTest : public QObject
{
    Q_OBJECT

private slots:
    void picturesComeThroughTheCache()
    {
        QImage wide(300, 100, QImage::Format_RGB32);                    // blue, with a red middle
        wide.fill(Qt::blue);
        // The painter is a temporary and ends with this statement, so the red is in the image
        // before it is saved. Pixels 100 to 199 are red; a square cut from the middle of 300 by
        // 100 is exactly that part.
        QPainter(&wide).fillRect(100, 0, 100, 100, Qt::red);
        QBuffer file;
        wide.save(&file, "PNG");
        standin::Service service;
        const QString origin = service.start();
        TestClient client(origin);
        service.with([&](standin::World &world) { world.files->put("/media/a b.png", file.data(), "image/png"); });
        standin::Service other;                                         // where anybody may choose the path
        ApiConfig config = ApiConfig::current();
        config.staticMapUrl = other.start();
        ApiConfig::setCurrent(config);
        // The same path at a second host, loaded before the first host is asked. Were it taken for
        // the picture of the first, that service would get no request and the count at the end
        // would be 0 instead of 1.
        other.with([&](standin::World &world) { world.files->put("/media/a b.png", standin::picture(1, 60, 60), "image/png"); });
        QTemporaryDir home;
        const Folders folders = Folders::below(home.path(), home.path());
        folders.prepare();
        AppCacheManager cache(folders);

        // The items stand side by side without a gap, 60 wide, starting at y 50: avatar from x 0,
        // broken from 60, rounded from 120, other from 180. The pixels checked below follow from
        // that, such as (150, 80) for the middle of the rounded one.
        Stage stage(QStringLiteral("Row { y: 50\n"
            "AvatarCircle { objectName: 'avatar'; size: 60; name: 'b' }\n"
            "AvatarCircle { objectName: 'broken'; size: 60; name: 'b' }\n"
            "RoundedImage { objectName: 'rounded'; width: 60; height: 60; radius: 30 }\n"
            "RoundedImage { objectName: 'other'; width: 60; height: 60 } }"), {500, 500});
        // The engine takes over the provider, which refers to the cache. As the cache is declared
        // before the stage, it is destroyed after it. The provider must be there before an item
        // gets its address.
        stage.engine.addImageProvider("media", new MediaImageProvider(cache));
        stage.driver.item("other").setProperty("url", other.origin() + "/media/a b.png");
        QTRY_COMPARE(stage.driver.item("other").property("status").toInt(), 1);
        stage.driver.item("avatar").setProperty("url", origin + "/media/a b.png?size=1");
        stage.driver.item("broken").setProperty("url", origin + "/media/gone.png");
        stage.driver.item("rounded").setProperty("url", origin + "/media/a b.png?size=2");
        QTRY_VERIFY(stage.driver.item("avatar").property("hasPicture").toBool());
        QTRY_COMPARE(stage.driver.item("rounded").property("status").toInt(), 1);
        pass(100);
        const QImage image = stage.driver.picture("pictures");
        QCOMPARE(image.pixelColor(30, 80), QColor(Qt::red));            // cut to the middle
        QCOMPARE(image.pixelColor(150, 80), QColor(Qt::red));
        // Two pixels into the corner of the rounded item. The centre at (150, 80) is about 40 away
        // and the radius is 30, so the background has to show.
        QCOMPARE(image.pixelColor(122, 52), stage.look.theme.scaffoldBackgroundColor());
        QVERIFY(image.pixelColor(62, 52) != QColor(Qt::red));           // the letter stays
        // Two items have asked with different queries, size=1 and size=2, and still one request
        // has to do for both.
        QCOMPARE(service.requests("GET", "/media/a b.png").size(), 1);  // the path alone tells pictures apart
    }

    // Its file may have gone meanwhile: nobody has to read it again.
    void aWarmedPictureIsThereAtOnce()
    {
        const QTemporaryDir home;
        const QString path = home.filePath("wide.png"), address = "https://kolta.example/wide.png";
        QImage wide(300, 100, QImage::Format_RGB32);
        wide.fill(Qt::blue);
        QPainter(&wide).fillRect(100, 0, 100, 100, Qt::red);
        wide.save(path);
        ScriptedMediaCache cache;
        cache.files.insert("wide", path);
        auto warmer = std::make_unique<PictureWarmer>(cache);
        QVERIFY(warmer->warm(address, "wide", 1024));
        warmer.reset();                                                 // ends what it has begun
        // From here on the cache finds no file, so the picture can come only from what the warmer
        // has read. The single entry in cache.asked below is the warmer's own.
        cache.files.clear();

        Stage stage("RoundedImage { objectName: 'picture'; width: 60; height: 60; sourceSize: Qt.size(60, 60) }");
        stage.engine.addImageProvider("media", new MediaImageProvider(cache));
        stage.driver.item("picture").setProperty("url", address);
        QTRY_COMPARE(stage.driver.item("picture").property("status").toInt(), 1);
        QCOMPARE(cache.asked.size(), 1);
        QCOMPARE(stage.driver.picture("warmed-picture").pixelColor(30, 30), QColor(Qt::red));
    }

    // A few bytes can ask for gigabytes, and emoji and stickers come by the dozen.
    void onlyPhotosAreLarge_data()
    {
        QTest::addColumn<QString>("kind");
        QTest::addColumn<bool>("isShown");
        QTest::newRow("photo") << "" << true;
        QTest::newRow("emoji") << "emoji" << false;
        QTest::newRow("sticker") << "sticker" << false;
    }

    void onlyPhotosAreLarge()
    {
        QFETCH(QString, kind);
        const QTemporaryDir home;
        // Just over four million pixels, yet one bit each, so the file on disk stays small while
        // its picture is large.
        QImage picture(2001, 2000, QImage::Format_Mono);
        picture.fill(0);
        QVERIFY(picture.save(home.filePath("large.png")));
        ScriptedMediaCache cache;
        cache.files = {{"large", home.filePath("large.png")}};
        MediaImageProvider provider(cache);
        // The id is made of four fields with slashes between them: address, cache key, a third one
        // and the kind. Here "large" stands as the address, the two in the middle are empty and
        // the kind comes last.
        const std::unique_ptr<QQuickImageResponse> response(provider.requestImageResponse("large///" + kind, {60, 60}));
        // The spy exists only after the request was made, so this relies on finished() arriving
        // through the event loop and not from within the request.
        QVERIFY(QSignalSpy(response.get(), &QQuickImageResponse::finished).wait(patienceMs));
        QTEST(response->errorString().isEmpty(), "isShown");
    }

    void whatIsGoneIsNotRead()
    {
        const QTemporaryDir home;
        QImage picture(60, 60, QImage::Format_RGB32);
        picture.fill(Qt::blue);
        QVERIFY(picture.save(home.filePath("a.png")));
        ScriptedMediaCache cache;
        cache.files = {{"a", home.filePath("a.png")}};
        MediaImageProvider provider(cache);
        QThreadPool &threads = *QThreadPool::globalInstance();
        const int usual = threads.maxThreadCount();
        // The run without a cancel comes first and shows that the picture is read under the same
        // conditions. Otherwise an empty result after the cancel would prove little.
        for (const bool isGone : {false, true}) {
            QSemaphore others;                                          // are read before it
            threads.setMaxThreadCount(1);
            // With a single thread, this task keeps it busy until the semaphore is released. The
            // reading of the picture has to queue behind it, so cancel() surely comes before it.
            threads.start([&] { others.acquire(); });
            const std::unique_ptr<QQuickImageResponse> response(provider.requestImageResponse("a///", {60, 60}));
            if (isGone)
                response->cancel();
            others.release();
            // The blocking task refers to the semaphore, so it must be over before this round of
            // the loop ends. The usual number of threads is then put back for whatever runs next.
            threads.waitForDone();
            threads.setMaxThreadCount(usual);
            QVERIFY(QSignalSpy(response.get(), &QQuickImageResponse::finished).wait(patienceMs));
            // A cancelled response still has to finish, but without a texture. The caller owns the
            // factory, hence the unique_ptr around it.
            QCOMPARE(std::unique_ptr<QQuickTextureFactory>(response->textureFactory()) == nullptr, isGone);
        }
    }

    void noAnswerComesBeforeSomebodyListens()
    {
        ScriptedMediaCache cache;
        MediaImageProvider provider(cache);
        // The text is no picture, so this one fails quickly. waitForDone() then lets the pool end
        // its work before the spy exists: a signal sent straight from there would be missed and
        // the wait would run out.
        const std::unique_ptr<QQuickImageResponse> response(provider.requestImageResponse("none///preview", {60, 60}));
        QThreadPool::globalInstance()->waitForDone();
        QVERIFY(QSignalSpy(response.get(), &QQuickImageResponse::finished).wait(patienceMs));
    }

    // Made as wide as its place, a thin one would take gigabytes.
    void aThinPreviewTakesLittleMemory()
    {
        // Scaled to a width of 300 it would be 30 million pixels high, which makes 9 billion
        // pixels. The width alone therefore can't decide the size.
        QImage thin(1, 100'000, QImage::Format_Mono);
        thin.fill(0);
        QBuffer file;
        QVERIFY(thin.save(&file, "PNG"));
        ScriptedMediaCache cache;
        MediaImageProvider provider(cache);
        // The preview travels inside the id as base64. That alphabet contains the slash, which
        // separates the fields, so the text is percent-encoded as well.
        const QString preview = QString::fromLatin1(QUrl::toPercentEncoding(QString::fromLatin1(file.data().toBase64())));
        rusage before, after;
        // ru_maxrss is the highest use so far and does not fall again, so the difference also
        // shows memory that was freed before the second reading. Up to about 50 MB more is
        // accepted.
        getrusage(RUSAGE_SELF, &before);
        const std::unique_ptr<QQuickImageResponse> response(provider.requestImageResponse(preview + "///preview", {300, 300}));
        QVERIFY(QSignalSpy(response.get(), &QQuickImageResponse::finished).wait(patienceMs));
        QCOMPARE(response->errorString(), QString());
        getrusage(RUSAGE_SELF, &after);
        QVERIFY2(after.ru_maxrss - before.ru_maxrss < 50'000, qPrintable(QString::number(after.ru_maxrss - before.ru_maxrss)));      // KB
    }

    // The engine keeps the provider until the last answer has gone, and the program may have ended by then.
    void anAnswerMayOutliveTheCache()
    {
        auto cache = std::make_unique<ScriptedMediaCache>();
        MediaImageProvider provider(*cache);
        const std::unique_ptr<QQuickImageResponse> response(provider.requestImageResponse("a.png///", {}));
        // The cache goes while both the provider and the response are still there. Nothing is
        // compared afterwards: the test holds if handling the pending events and destroying the
        // two does not reach for the cache.
        cache.reset();
        QCoreApplication::processEvents();
    }

    void picturesThatFailedAreAskedForAgain()
    {
        QImage picture(60, 60, QImage::Format_RGB32);
        picture.fill(Qt::blue);
        QBuffer file;
        picture.save(&file, "PNG");
        standin::Service service;
        const QString origin = service.start();
        const TestClient client(origin);                                // a local address is asked when it is the service's
        service.with([&](standin::World &world) { world.files->put("/media/a.png", file.data(), "image/png"); });
        // Just the first request is refused. "one" and "same" show the same address and both have
        // to fail, which needs them to share that request: a second one would have brought the
        // picture.
        service.on("GET", "/media/a.png").once().answer(503);
        const QTemporaryDir home;
        const Folders folders = Folders::below(home.path(), home.path());
        folders.prepare();
        AppCacheManager cache(folders);
        Stage stage("Row { RoundedImage { objectName: 'one' } RoundedImage { objectName: 'same' } RoundedImage { objectName: 'gone' } }");
        stage.engine.addImageProvider("media", new MediaImageProvider(cache));
        const auto has = [&](const char *name, int status) { return stage.driver.item(name).property("status").toInt() == status; };
        constexpr int ready = 1, failed = 3;
        // The first pair spells out its type, so the braces after it are taken as pairs of the
        // same kind.
        for (const auto &[name, path] : {std::pair("one", "/media/a.png"), {"same", "/media/a.png"}, {"gone", "/media/b.png"}})
            stage.driver.item(name).setProperty("url", origin + path);
        QTRY_VERIFY(has("one", failed) && has("same", failed) && has("gone", failed));
        stage.look.recentPictures.askAgain();
        QTRY_VERIFY(has("one", ready) && has("same", ready));
        QVERIFY(has("gone", failed));
        // Asking again leaves out a picture that the service does not have: its request count
        // stays at 1, unlike the one refused with 503.
        QCOMPARE(service.requests("GET", "/media/b.png").size(), 1);
    }

    // A row of a list learns one after the other what it shows.
    void aPictureIsAskedForOnceAllOfItIsKnown()
    {
        const QTemporaryDir home;
        const QString path = home.filePath("a.png");
        QImage picture(60, 60, QImage::Format_RGB32);
        picture.fill(Qt::blue);
        QVERIFY(picture.save(path));
        ScriptedMediaCache cache;
        // The bare path "/b.png" has a file, too. A request sent before the key "two" is known
        // could thus succeed unnoticed, and the count of sources at the end is what would give it
        // away.
        cache.files = {{"one", path}, {"two", path}, {"/b.png", path}};
        Stage stage("CachedImage { objectName: 'picture'; width: 60; height: 60 }");
        stage.engine.addImageProvider("media", new MediaImageProvider(cache));
        QQuickItem &shown = stage.driver.item("picture");
        // The signal is named as text, since the item is known here just as a QQuickItem, which
        // has no such signal. The spy starts before the first address so that it sees each change.
        const QSignalSpy asked(&shown, SIGNAL(sourceChanged(QUrl)));
        const auto show = [&](const QString &url, const QString &key, const QString &kind) {
            // The three values are set one after the other without a return to the event loop, as
            // a list does it. The source should follow once the last of them is in place.
            shown.setProperty("url", url);
            shown.setProperty("cacheKey", key);
            shown.setProperty("kind", kind);
            // The address is percent-encoded so that its own slashes don't split the id. For a
            // file at /x/a.png without a key and with the kind "file", the part after the
            // provider's name reads %2Fx%2Fa.png//0/file.
            const QString source = "image://media/" + QStringList{QUrl::toPercentEncoding(url), key, "0", kind}.join('/');
            return waitUntil([&] { return shown.property("source").toUrl() == QUrl(source) && shown.property("status").toInt() == 1; });
        };
        QVERIFY(show("https://kolta.example/a.png", "one", {}));
        QVERIFY(show(path, {}, "file"));
        QVERIFY(show("https://kolta.example/b.png", "two", {}));
        // Three pictures, three sources. Empty ones are left out, as the item may clear its source
        // between two pictures.
        QCOMPARE(std::count_if(asked.begin(), asked.end(), [](auto &source) { return !source.first().toUrl().isEmpty(); }), 3);
    }

    // Without a network its smaller copy fails, too, and must not stay in its place later.
    void aPictureOfAMessageComesAsItself()
    {
        const QTemporaryDir home;
        const QString path = home.filePath("a.png"), small = "https://kolta.example/small.png";
        QImage picture(60, 60, QImage::Format_RGB32);
        picture.fill(Qt::blue);
        QVERIFY(picture.save(path));
        ScriptedMediaCache cache;
        Stage stage("LazyImage { objectName: 'picture'; width: 60; height: 60; cacheKey: 'large' }");
        stage.engine.addImageProvider("media", new MediaImageProvider(cache));
        QQuickItem &shown = stage.driver.item("picture");
        // Set before the address, so that the smaller copy is already known when the large picture
        // fails.
        shown.setProperty("fallbackUrl", small);
        shown.setProperty("url", "https://kolta.example/large.png");
        QTRY_VERIFY(shown.property("hasFailed").toBool());
        QCOMPARE(cache.asked.last(), small);
        // Now both would load. Had only the large one a file, the last check could not show that
        // it is preferred to the smaller copy.
        cache.files = {{"large", path}, {small, path}, {"/small.png", path}};
        stage.look.recentPictures.askAgain();
        QTRY_VERIFY(!shown.property("isWaiting").toBool() && !shown.property("usesFallback").toBool());
    }
};

QTEST_MAIN(MediaImageTest)
#include "media_image_test.moc"
