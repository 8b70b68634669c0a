#include "kit/test_client.h"
#include "service/domains/channels.h"
#include "service/service.h"
#include "service/world/world.h"
#include "services/news/news_service.h"

class NewsServiceTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<standin::Service> m_service;
    std::unique_ptr<TestClient> m_client;
    std::unique_ptr<NewsService> m_news;

private slots:
    // The order matters: the client needs the origin and a token of the started service, and
    // NewsService works on the client's api.
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_client = std::make_unique<TestClient>(m_service->origin(), m_service->issueToken(m_service->addUser("Anna")));
        m_news = std::make_unique<NewsService>(m_client->api);
    }
    // Taken down in reverse, so that nothing outlives what it was built on.
    void cleanup()
    {
        m_news.reset();
        m_client.reset();
        m_service.reset();
    }

    void readsAndReacts()
    {
        const auto [channel, post] = m_service->with([](standin::World &world) {
            const standin::Id id = world.channels->add("Hill walks", "hills", "Every week", "");
            return std::pair(id, world.channels->post(id, "<b>Fog</b>", {}, {}));
        });
        const QList<NewsChannel> all = resultOf(m_news->getAllChannels());
        QCOMPARE(all.size(), 1);
        QCOMPARE(all[0].handle, "hills");
        QVERIFY(all[0].chatId && !all[0].isSubscribed);
        resultOf(m_news->subscribe(channel, true));
        resultOf(m_news->mute(channel, true));
        // Part of the name in lower case is enough to find "Hill walks".
        const QList<NewsChannel> found = resultOf(m_news->searchChannels("hill w"));
        QCOMPARE(found.size(), 1);
        QVERIFY(found[0].isSubscribed && found[0].isMuted);
        resultOf(m_news->subscribe(channel, false));
        QVERIFY(!resultOf(m_news->getAllChannels())[0].isSubscribed);

        QCOMPARE(resultOf(m_news->getChannelPosts(channel, 1))[0].text, "<b>Fog</b>");
        QVERIFY(resultOf(m_news->getChannelPosts(channel, 2)).isEmpty());
        QCOMPARE(resultOf(m_news->toggleReaction(post, "👍")), QList({PostReaction{"👍", 1, true}}));
        QCOMPARE(resultOf(m_news->toggleReaction(post, "👍")), QList<PostReaction>());
        // A toggle is a POST followed by a GET of the reactions. Here only the GET fails, so the
        // toggle itself doesn't throw.
        m_service->on("GET", "/news/posts/*/reactions").once().answer(503);
        QCOMPARE(resultOf(m_news->toggleReaction(post, "👍")), std::nullopt);          // not known, which isn't none
        m_service->on("POST", "/news/posts/*/reactions").once().answer(403);
        QVERIFY_EXCEPTION_THROWN(resultOf(m_news->toggleReaction(post, "👍")), ApiException);
    }

    // An entry without an id makes the list unusable, so the search route is asked instead.
    void asksAnotherWayWhenTheListFails()
    {
        m_service->on("GET", "/news/channels").answer(200, R"([{"name": "no id"}])");
        m_service->on("GET", "/news/channels/search").answer(200, R"({"data": [{"id": 5, "telegram_handle": "a", "handle": "b"}]})");
        const QList<NewsChannel> channels = resultOf(m_news->getAllChannels());
        QCOMPARE(channels.size(), 1);
        QCOMPARE(channels[0].handle, "a");
        // Drops the search request made above; otherwise the last check would find it. An answer
        // whose data is an empty object means no channels and causes no second request.
        m_service->forgetRequests();
        m_service->on("GET", "/news/channels").answer(200, R"({"data": {}})");
        QVERIFY(resultOf(m_news->getAllChannels()).isEmpty());
        QVERIFY(m_service->requests("GET", "/news/channels/search").isEmpty());
    }

    void posts_data()
    {
        QTest::addColumn<QByteArray>("answer");
        QTest::addColumn<int>("count");
        QTest::newRow("posts before items") << QByteArray(R"({"data": null, "posts": [{"id": 1}], "items": []})") << 1;
        // The first key that holds a list wins, even an empty one, while null is passed over as in
        // the row above.
        QTest::newRow("an empty first list") << QByteArray(R"({"data": [], "posts": [{"id": 1}]})") << 0;
        QTest::newRow("no date") << QByteArray(R"([{"published_at": "soon"}])") << 1;
        // One entry with a wrongly typed field empties the whole page, though the first entry is
        // good. An unreadable date text, as in the row above, is tolerated.
        QTest::newRow("a number as date") << QByteArray(R"([{"id": 1}, {"published_at": 5}])") << 0;
        QTest::newRow("a number of views") << QByteArray(R"([{"id": 1}, {"views": 5}])") << 0;
        QTest::newRow("a text among them") << QByteArray(R"([{"id": 1}, "x"])") << 0;
    }
    void posts()
    {
        QFETCH(QByteArray, answer);
        m_service->on("GET", "/news/channels/*/posts").answer(200, answer);
        QTEST(int(resultOf(m_news->getChannelPosts(7, 1)).size()), "count");
    }

    void mediaWithoutAnAddressIsLeftOut()
    {
        m_service->on("GET", "/news/channels/*/posts").answer(200, R"([{"media": [{"url": ""}, "x",
            {"type": "video", "url": "/v.mp4", "width": 1279.9}]}])");
        const QList<NewsMedia> media = resultOf(m_news->getChannelPosts(7, 1))[0].media;
        QCOMPARE(media.size(), 1);
        QVERIFY(media[0].isVideo());
        // Fractions are cut off, not rounded: 1279.9 gives 1279.
        QCOMPARE(media[0].width, 1279);
    }
};

QTEST_GUILESS_MAIN(NewsServiceTest)
#include "news_service_test.moc"
