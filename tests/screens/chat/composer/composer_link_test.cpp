#include "kit/manual_clock.h"
#include "kit/test_client.h"
#include "screens/chat/composer/composer_link.h"
#include "service/service.h"

using namespace std::chrono_literals;

namespace {

const QString s_news = "https://news.example.org/1", s_shop = "https://shop.example.org/2";

// Somebody writes, with pauses.
struct Writer
{
    void write(const QString &text)
    {
        link->watch(text);
        clock.advance(450ms);
    }
    void hold() { answers = &service.on("GET", "/link-preview").hold(); }
    qsizetype asked() const { return service.requests("GET", "/link-preview").size(); }
    bool isLoading() const { return link->plate().title == "Загрузка превью…"; }
    void load() { QVERIFY(waitUntil([this] { return !isLoading(); })); }

    ManualClock clock;
    standin::Service service;
    const standin::Id user = service.addUser("Анна");
    const QString origin = service.start();
    TestClient client{origin, service.issueToken(user)};
    std::optional<ComposerLink> link{client.api};
    standin::Rule *answers = nullptr;
};

} // namespace

class ComposerLinkTest : public QObject
{
    Q_OBJECT

private slots:
    void asksWhenTheUserPauses()
    {
        Writer writing;
        writing.hold();
        writing.link->watch("look: www.example.or");
        writing.clock.advance(449ms);
        writing.link->watch("look: www.example.org");
        writing.clock.advance(449ms);
        QVERIFY(!writing.link->plate().isShown);
        writing.clock.advance(1ms);
        QVERIFY(writing.isLoading());
        QCOMPARE(writing.link->plate().subtitle, "https://www.example.org");
        QVERIFY(writing.link->metaFor("www.example.org").isEmpty());            // nobody waits for it

        QVERIFY(waitUntil([&] { return writing.answers->waiting() == 1; }));
        writing.answers->release();
        writing.load();
        QCOMPARE(writing.link->plate().title, "www.example.org");               // as the service names the site
        QCOMPARE(writing.link->plate().subtitle, "Страница сайта www.example.org");
        QVERIFY(!writing.link->plate().pictureUrl.isEmpty());
        writing.write("look: www.example.org and https://other.org");
        QCOMPARE(writing.asked(), 1);
        QCOMPARE(writing.link->metaFor("www.example.org")["link_preview"].toObject()["url"], "https://www.example.org");
        QVERIFY(writing.link->metaFor("on second thoughts").isEmpty());         // sent within the pause
        writing.link->forget();
        QVERIFY(!writing.link->plate().isShown);
    }

    void lateAnswersChangeNothing()
    {
        Writer writing;
        writing.hold();
        writing.write(s_news);
        QVERIFY(waitUntil([&] { return writing.answers->waiting() == 1; }));
        writing.write("");
        writing.write(s_news);                              // still on its way
        writing.write(s_shop);
        QVERIFY(waitUntil([&] { return writing.answers->waiting() == 2; }));
        writing.answers->releaseNewest();
        writing.load();
        const PagePlate shop = writing.link->plate();
        QCOMPARE(shop.title, "shop.example.org");
        writing.answers->release();
        writing.write(s_news);
        writing.load();
        QCOMPARE(writing.link->plate().title, "news.example.org");
        QCOMPARE(writing.asked(), 2);

        writing.write("https://third.example.org");
        QVERIFY(waitUntil([&] { return writing.answers->waiting() == 1; }));
        writing.link.reset();                               // the chat is closed
        writing.answers->release();
        rest();
    }

    void aRefusedPreviewStaysAway()
    {
        Writer writing;
        writing.write(s_news);
        writing.load();
        writing.link->dismiss();
        writing.write("more words " + s_news);
        QVERIFY(!writing.link->plate().isShown);
        QCOMPARE(writing.link->metaFor(s_news), (QJsonObject{{"no_link_preview", true}}));
        writing.write(s_shop);
        writing.load();
        QCOMPARE(writing.link->plate().title, "shop.example.org");
        writing.write(s_news);                              // a new thought
        QCOMPARE(writing.link->plate().title, "news.example.org");
        QCOMPARE(writing.asked(), 2);
    }

    void withoutAPreviewThereIsNoPlate()
    {
        Writer writing;
        writing.service.on("GET", "/link-preview").answer(500);
        writing.write(s_news);
        writing.load();
        QVERIFY(!writing.link->plate().isShown);
        QVERIFY(writing.link->metaFor(s_news).isEmpty());
        writing.write("");
        writing.write(s_news);
        QVERIFY(!writing.link->plate().isShown);
        QCOMPARE(writing.asked(), 1);
    }
};

QTEST_GUILESS_MAIN(ComposerLinkTest)
#include "composer_link_test.moc"
