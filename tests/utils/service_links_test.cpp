/*
 * Checks what is recognised as an address of one domain, as a link of the program's own scheme, as
 * an answer link, and as a line with a label and an address. The domain is read from the shared
 * ApiConfig, so initTestCase sets it before the first row is used. Each table gives an input with
 * its expected parts, and an empty string stands for "not recognised".
 */
#include "config/api_config.h"
#include "utils/official_actions.h"
#include "utils/public_links.h"

#include <QTest>

using namespace Qt::StringLiterals;

// Addresses of the service's own domain in texts, and the lines of its account that become buttons.
class ServiceLinksTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // Only the domain is replaced; the copy carries all other settings over unchanged.
        ApiConfig config = ApiConfig::current();
        config.publicDomain = u"kolta.example"_s;
        ApiConfig::setCurrent(config);
    }

    void handles_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("handle");
        const auto row = [](const char *name, const QString &text, const QString &handle) { QTest::newRow(name) << text << handle; };
        row("an address", u"заходи: https://kolta.example/neighbours, ждём"_s, u"neighbours"_s);
        // Only the first address counts, even if another follows.
        row("two of them", u"kolta.example/one http://dev.kolta.example/two"_s, u"one"_s);
        row("a development service", u"http://dev.kolta.example/two"_s, u"two"_s);
        row("digits", u"kolta.example/700012?x=1"_s, u"700012"_s);
        // The "l" is the start of an answer link, which answers() covers, and must not be taken
        // for a handle.
        row("an answer", u"https://kolta.example/l/abcd/yes"_s, {});
        row("the domain alone", u"https://kolta.example/"_s, {});
        // Fails if the domain gets into a regular expression unescaped, where its dot would match
        // the x as well.
        row("a dot is a dot", u"koltaxexample/one"_s, {});
        row("another case", u"Kolta.example/one"_s, {});
        row("letters of others", u"kolta.example/имя"_s, {});
    }
    void handles()
    {
        QFETCH(QString, text);
        QTEST(handleIn(text), "handle");
    }

    void ownLinks_data()
    {
        QTest::addColumn<QString>("link");
        QTest::addColumn<QString>("handle");
        const auto row = [](const char *name, const QString &link, const QString &handle) { QTest::newRow(name) << link << handle; };
        row("a person", u"kolta://chat/700012"_s, u"700012"_s);
        row("a group", u"kolta://group/neighbours/more?x=1"_s, u"neighbours"_s);
        // The path has to be cut at its real slashes before it is decoded: "a%2Fb%3Fc" is one
        // piece and becomes "a/b?c". Decoded first, it would end at "a".
        row("a slash that is none", u"kolta://chat/a%2Fb%3Fc"_s, u"a/b?c"_s);
        row("nobody", u"kolta://chat/"_s, {});
        row("no path", u"kolta://chat"_s, {});
        row("a sign-in", u"kolta://login?t=abcd"_s, {});
        row("another program's", u"https://chat/700012"_s, {});
    }
    void ownLinks()
    {
        QFETCH(QString, link);
        QTEST(handleInOwnLink(QUrl(link)), "handle");
    }

    void answers_data()
    {
        QTest::addColumn<QString>("address");
        QTest::addColumn<QString>("answer");
        const auto row = [](const char *name, const QString &address, const QString &answer) { QTest::newRow(name) << address << answer; };
        row("an answer", u" https://kolta.example/l/aB_-9/yes "_s, u"aB_-9 yes"_s);
        row("with a slash", u"https://kolta.example/l/abcd/no/"_s, u"abcd no"_s);
        // The host begins with the domain, so comparing beginnings is not enough.
        row("another host", u"https://kolta.example.org/l/abcd/yes"_s, u" "_s);
        row("a host before it", u"https://www.kolta.example/l/abcd/yes"_s, u" "_s);
        row("unprotected", u"http://kolta.example/l/abcd/yes"_s, u" "_s);
        // Tokens have limits on both sides: three characters are too few, abcd with four passes,
        // and 129 are too many.
        row("a short token", u"https://kolta.example/l/abc/yes"_s, u" "_s);
        row("a long token", u"https://kolta.example/l/"_s + QString(129, u'a') + u"/yes"_s, u" "_s);
        row("no word", u"https://kolta.example/l/abcd/Yes"_s, u" "_s);
        row("more behind it", u"https://kolta.example/l/abcd/yes/../../me"_s, u" "_s);
        // The address is judged as a whole; a complete answer on the first line does not make up
        // for what follows it.
        row("a second line", u"https://kolta.example/l/abcd/yes\nx"_s, u" "_s);
    }
    void answers()
    {
        QFETCH(QString, address);
        const AnswerLink link = AnswerLink::of(address);
        // Token and action are joined by a blank, so a refused address, with both parts empty,
        // gives the single blank of the rows above.
        QTEST(QString(link.token + u' ' + link.action), "answer");
    }

    void actions_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("rest");
        QTest::addColumn<QStringList>("actions");
        const auto row = [](const char *name, const QString &text, const QString &rest, const QStringList &actions) {
            QTest::newRow(name) << text << rest << actions;
        };
        const QString page = u"https://a.example/1"_s;
        // Lines that become actions leave the text together with the empty line before them; the
        // colon belongs to neither label nor rest.
        row("a question", u"Выберите:\n\n✅ Да: %1\n❌ Нет: %1\n"_s.arg(page), u"Выберите:"_s, {u"✅Да"_s, u"❌Нет"_s});
        row("nothing else", u"🔗 Сайт: "_s + page, {}, {u"🔗Сайт"_s});
        // The arrow in the text is followed by the invisible selector for coloured display, which
        // the icon loses.
        row("a coloured arrow", u"➡️ Дальше: "_s + page, {}, {u"➡Дальше"_s});
        row("without an icon", u" \tСайт:"_s + page + u"  \nи текст"_s, u"и текст"_s, {u"Сайт"_s});
        // Without the line, two pairs of line breaks would meet; they shrink to one empty line.
        row("in between", u"раз\n\nСайт: %1\n\nдва"_s.arg(page), u"раз\n\nдва"_s, {u"Сайт"_s});
        // None of these is an action, and the text comes back untouched: a label of one letter,
        // one of 61 characters, an address without a scheme, and words behind the address.
        for (const QString &plain : {u"Я: "_s + page, QString(61, u'a') + u": "_s + page, u"Сайт: a.example"_s, u"Сайт: %1 и ещё"_s.arg(page)})
            row(qPrintable(u"plain: "_s + plain.left(12)), plain, plain, {});
    }
    void actions()
    {
        QFETCH(QString, text);
        const OfficialText split = splitOfficialActions(text);
        QStringList found;
        // The sum is made before it is appended, so each action is one entry, and one without an
        // icon is its label alone.
        for (const OfficialAction &action : split.actions)
            found += action.icon + action.label;
        QTEST(found, "actions");
        QTEST(split.text, "rest");
    }
};

QTEST_GUILESS_MAIN(ServiceLinksTest)
#include "service_links_test.moc"
