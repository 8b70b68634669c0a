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
        row("ftp://example.org and file:///etc/passwd", "");
        row("no page at all", "");
    }

    void findsTheFirstPage()
    {
        QFETCH(QString, text);
        QTEST(firstPageIn(text), "page");
    }
};

QTEST_GUILESS_MAIN(TextLinksTest)
#include "text_links_test.moc"
