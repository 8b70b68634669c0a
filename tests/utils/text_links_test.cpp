/*
 * Checks which web address is picked from a text and how the site of an address is named for a
 * reader. The first table covers where an address begins and ends and what is refused. The second
 * is about names in letters that resemble others, which have to appear in their xn-- form.
 */
#include "utils/text_links.h"

#include <QTest>

class TextLinksTest : public QObject
{
    Q_OBJECT

private slots:
    void findsTheFirstPage_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("page");
        const auto row = [](const char *text, const char *page) { QTest::newRow(text) << QString(text) << QString(page); };
        row("look: https://example.org/a?b=1#c", "https://example.org/a?b=1#c");
        row("HTTP://Example.org", "HTTP://Example.org");
        row("(www.example.org) and https://other.org", "https://www.example.org");
        row("example.org is no address with a scheme, http://a.org is", "http://a.org");
        row("https://example.org/a, they say", "https://example.org/a");
        row("www.example.org!", "https://www.example.org");
        row("me@www.example.org", "");
        row("https://me@example.org", "https://me@example.org");
        row("www.me@example.org", "");
        // What stands before the @ is a user name, so the host is not the one it seems to be. Such
        // a name with a dot is refused, while "me" above passes.
        row("https://bank.example@other.org/ or https://bank.example\\@other.org", "");
        row("ftp://example.org and file:///etc/passwd", "");
        row("no page at all", "");
    }

    void findsTheFirstPage()
    {
        QFETCH(QString, text);
        QTEST(firstPageIn(text), "page");
    }

    void namesASiteAsNoOtherCanBeNamed_data()
    {
        QTest::addColumn<QString>("page");
        QTest::addColumn<QString>("site");
        const auto row = [](const char *page, const char *site) { QTest::newRow(page) << QString(page) << QString(site); };
        row("https://www.example.org/a", "example.org");
        row("https://xn--80ak6aa92e.com", "xn--80ak6aa92e.com");
        // All letters before .com are Cyrillic but look Latin, so the name is not shown in
        // letters.
        row("https://аррӏе.com.", "xn--80ak6aa92e.com.");
        // Two letters from another alphabet stand among Latin ones.
        row("https://www.gооgle.com", "xn--ggle-55da.com");
        row("https://www.xn--e1afmkfd.xn--p1ai/a", "пример.рф");
        // Alphabets may differ between the parts of a name, as long as each part keeps to one.
        row("https://кино-1.example.рф", "кино-1.example.рф");
        row("https://münchen.de", "münchen.de");
        row("https://[2001:db8::1]/", "2001:db8::1");
        row("mailto:me@example.org", "");
    }

    void namesASiteAsNoOtherCanBeNamed()
    {
        QFETCH(QString, page);
        QTEST(siteOf(QUrl(page)), "site");
    }
};

QTEST_GUILESS_MAIN(TextLinksTest)
#include "text_links_test.moc"
