/*
 * Checks how LinkCard::of() turns the "link_preview" object in a message's meta into a card, or
 * into none. The data rows vary that object, naming() wraps it in a message, and the tests compare
 * the form, the site, the icon and the address that come out. The text of the message matters too:
 * once a message is edited, its card stays only while the text still names the site.
 */
#include "config/api_config.h"
#include "screens/chat/bubble/link_card.h"

#include <QTest>

namespace {

const QString s_address = "https://www.example.org/news/1";

Message naming(const QJsonObject &page, const QJsonObject &more = {})
{
    Message message;
    message.text = "look: " + s_address;
    // The meta is optional, so it has to be given a value, even an empty object, before the arrow
    // below may be used. A "link_preview" in "more" would be overwritten by the page.
    message.meta = more;
    message.meta->insert("link_preview", page);
    return message;
}

} // namespace

class LinkCardTest : public QObject
{
    Q_OBJECT

private slots:
    void takesTheFormOfItsPicture_data()
    {
        QTest::addColumn<QJsonObject>("page");
        QTest::addColumn<bool>("isLarge");
        QTest::addColumn<qreal>("ratio");
        // Each page gets a title so that there is something to show, since the test dereferences
        // the card without asking whether there is one. The default ratio of 1 is what a card that
        // isn't large must have.
        const auto row = [](const char *name, QJsonObject page, bool isLarge, qreal ratio = 1) {
            page.insert("title", "News");
            QTest::newRow(name) << page << isLarge << ratio;
        };
        const QString picture = "https://example.org/a.png";
        row("no picture", {{"image_width", 600}, {"image_height", 400}}, false);
        // A picture of unknown size gets a large card with a ratio of 1.33. Sizes given as texts
        // count as unknown as well: read as 10 × 10, the next one would be small.
        row("of unknown size", {{"image_url", picture}}, true, 1.33);
        row("sizes as texts", {{"image_url", picture}, {"image_width", "10"}, {"image_height", "10"}}, true, 1.33);
        // Both limits are inclusive: 280 × 180 is still large, while one less in either direction
        // is not.
        row("just large enough", {{"image_url", picture}, {"image_width", 280}, {"image_height", 180}}, true, 280 / 180.0);
        row("not wide enough", {{"image_url", picture}, {"image_width", 279}, {"image_height", 180}}, false);
        row("not high enough", {{"image_url", picture}, {"image_width", 280}, {"image_height", 179}}, false);
        row("an icon", {{"image_url", picture}, {"image_width", 600}, {"image_height", 600}, {"type", "icon"}}, false);
        // The ratio is kept between 0.6 and 1.9: 300 / 1000 would be 0.3 and is raised. The strip
        // below is lowered, and its width is far beyond what an int can hold.
        row("a tower", {{"image_url", picture}, {"image_width", 300}, {"image_height", 1000}}, true, 0.6);
        row("a strip", {{"image_url", picture}, {"image_width", 1e300}, {"image_height", 200}}, true, 1.9);
        // The quotient would be a harmless looking 1.5, so the sizes have to be judged one by one.
        // Negative ones are not taken for unknown, which would make the card large.
        row("less than nothing", {{"image_url", picture}, {"image_width", -600}, {"image_height", -400}}, false);
    }

    void takesTheFormOfItsPicture()
    {
        QFETCH(QJsonObject, page);
        const LinkCard card = *LinkCard::of(naming(page));
        QTEST(card.isLarge, "isLarge");
        // QTEST compares floating point numbers with a small tolerance, so 280 / 180.0 need not
        // match to the last bit.
        QTEST(card.ratio, "ratio");
    }

    void saysWhereThePageLies_data()
    {
        QTest::addColumn<QJsonObject>("page");
        QTest::addColumn<QString>("site");
        QTest::addColumn<QString>("icon");
        QTest::addColumn<QString>("opens");
        const auto row = [](const char *name, QJsonObject page, const char *site, const char *icon, const char *opens) {
            page.insert("title", "News");
            QTest::newRow(name) << page << QString(site) << QString(icon) << QString(opens);
        };
        // The host wins over the given name of the site, and an icon is looked for there when the
        // page names none.
        row("a page", {{"url", s_address}, {"site_name", "Example"}}, "example.org", "https://example.org/favicon.ico", "https://www.example.org/news/1");
        // An empty "favicon_url" counts as missing, so "icon_url" gets its turn.
        row("with an icon", {{"url", s_address}, {"favicon_url", ""}, {"icon_url", "https://a.org/i.png"}}, "example.org", "https://a.org/i.png",
            "https://www.example.org/news/1");
        // Without a usable address the given name is all there is to show, and nothing opens.
        row("without an address", {{"site_name", "Example"}}, "Example", "", "");
        row("no address", {{"url", "http://[bad"}, {"site_name", "Example"}}, "Example", "", "");
        // What stands before the @ is a user name; the card must show the host that would really
        // be visited.
        row("another's name before the host", {{"url", "https://bank.com@evil.org/"}}, "evil.org", "https://evil.org/favicon.ico", "https://bank.com@evil.org/");
        row("a file", {{"url", "file:///etc/passwd"}}, "", "", "");
        // A host may still be shown for such a scheme, but there is neither an icon nor an address
        // to open.
        row("a file of the network", {{"url", "file://host/share/a.desktop"}}, "host", "", "");
        row("a program's own scheme", {{"url", "game://run/1"}}, "run", "", "");
        row("a script", {{"url", "javascript:alert(1)"}}, "", "", "");
        row("not a text", {{"url", QJsonArray{s_address}}}, "", "", "");
    }

    void saysWhereThePageLies()
    {
        QFETCH(QJsonObject, page);
        const LinkCard card = *LinkCard::of(naming(page));
        QTEST(card.site, "site");
        QTEST(card.iconUrl, "icon");
        // An empty QUrl becomes an empty text, which is how the rows say that nothing opens.
        QTEST(card.address.toString(), "opens");
    }

    void goesWithAnAddressThatWasEditedAway_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<bool>("isEdited");
        QTest::addColumn<bool>("isShown");
        // The text is compared with the address only after an edit, so here the card stays
        // although the text doesn't name it.
        QTest::newRow("never edited") << "look here" << false << true;
        QTest::newRow("another page of the site") << "look: Example.org/news/2." << true << true;
        QTest::newRow("taken out") << "look here" << true << false;
        // A mail address at the site is not a link to it.
        QTest::newRow("another site") << "look: https://example.com and me@example.org" << true << false;
    }

    void goesWithAnAddressThatWasEditedAway()
    {
        QFETCH(QString, text);
        QFETCH(bool, isEdited);
        Message message = naming({{"title", "News"}, {"url", s_address}});
        message.text = text;
        if (isEdited)
            message.editedAt = QDateTime::currentDateTime();
        QTEST(LinkCard::of(message).has_value(), "isShown");
    }

    void isShownWhenThereIsSomethingToShow()
    {
        const QJsonObject page{{"title", 7}, {"description", QString(100000, u'a')}};
        QCOMPARE(LinkCard::of(naming(page))->title, "7");
        QVERIFY(LinkCard::of(naming(page))->description.size() <= 1000);        // or the window stands still
        // The value counts, not the presence of the key.
        QVERIFY(LinkCard::of(naming(page, {{"no_link_preview", false}})));
        QVERIFY(!LinkCard::of(naming(page, {{"no_link_preview", true}})));
        // White space alone is no title, and this page has nothing else to show.
        QVERIFY(!LinkCard::of(naming({{"title", " \n"}})));
        QVERIFY(!LinkCard::of(Message()));
        Message message = naming(page);
        message.text = ApiConfig::current().publicDomain + "/neighbours";       // has a card of its own
        QVERIFY(!LinkCard::of(message));
        message.meta = QJsonObject{{"link_preview", "https://example.org"}};
        QVERIFY(!LinkCard::of(message));
    }
};

// No window is opened, so an application without a GUI will do.
QTEST_GUILESS_MAIN(LinkCardTest)
#include "link_card_test.moc"
