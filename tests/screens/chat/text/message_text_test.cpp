#include "kit/emoji_host.h"
#include "kit/window/stage.h"
#include "screens/chat/text/link_opener.h"
#include "screens/chat/text/message_text.h"
#include "screens/media/media_image_provider.h"
#include "utils/custom_emoji_text.h"
#include "utils/text_links.h"
#include "widgets/text/rich_text.h"

namespace {

// Runs as text, each with what sets it apart: "b:bold", "link<address>", "{custom 5}", "(64)😀" for large emoji.
QString shown(const MessageText &text)
{
    QStringList blocks;
    for (const TextBlock &block : text.blocks) {
        QStringList runs;
        for (const TextRun &run : block.runs) {
            QString shown = run.text;
            if (run.customEmoji)
                shown = QString("{custom %1}").arg(run.customEmoji->id);
            if (!run.link.isNull())
                shown = "<" + run.link + ">";
            if (run.mark != TextRun::Unmarked)
                shown = (run.mark == TextRun::Found ? "found:" : "hit:") + shown;
            if (run.pictureSize > 0)
                shown = QString("(%1)").arg(run.pictureSize) + shown;
            const QString styles = QString(run.bold ? "b" : "") + (run.code ? "c" : "") + (run.spoiler ? "h" : "");
            runs += styles.isEmpty() ? shown : styles + ":" + shown;
        }
        blocks += block.isCode ? "code(" + block.language + "):" + block.code : runs.join("|");
    }
    return blocks.join(" / ");
}

// A message whose emoji at these places are custom ones, each with its offset as its id.
Message messageOf(const QString &text, const QList<int> &customAt)
{
    CustomEmojiEntities entities;
    for (const int offset : customAt) {
        EmojiStatus emoji;
        emoji.id = offset;
        emoji.thumbUrl = "http://host/emoji";
        entities.append({offset, 2, emoji});
    }
    Message message;
    message.text = text;
    message.meta = QJsonObject{{"custom_emoji", customEmojiJson(entities)}};
    return message;
}

} // namespace

class MessageTextTest : public QObject
{
    Q_OBJECT

private slots:
    void showsText_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QList<int>>("customAt");
        QTest::addColumn<QString>("query");
        QTest::addColumn<QString>("expected");
        const QList<int> none;
        QTest::newRow("plain") << "привет" << none << "" << "привет";
        QTest::newRow("one emoji") << "👍🏽" << none << "" << "(64)👍🏽";
        QTest::newRow("two") << "🇷🇺👨‍👩‍👧" << none << "" << "(44)🇷🇺|(44)👨‍👩‍👧";
        QTest::newRow("eleven") << QString("😀").repeated(11) << none << "" << QString("😀").repeated(11);
        QTest::newRow("custom alone") << "🙂" << QList{0} << "" << "(135){custom 0}";
        QTest::newRow("custom in a text") << "a 🙂 **b** c.com" << QList{2} << "" << "a |{custom 2}| **b** c.com";
        QTest::newRow("markup") << "**hi** `x.com` ||no.com||" << none << "" << "b:hi| |c:x.com| |h:<no.com>";
        QTest::newRow("marks that mark nothing") << "a ** b" << none << "" << "a ** b";
        QTest::newRow("code") << "see\n```cpp\nint a;\n```" << none << "" << "see / code(cpp):int a;";
        QTest::newRow("address") << "is at example.com/ж, ok" << none << "" << "is at |<example.com/ж,>| ok";
        QTest::newRow("search") << "ABxab **b**" << none << "ab" << "found:AB|x|found:ab| **b**";
        QTest::newRow("search without overlaps") << "aaa" << none << "aa" << "found:aa|a";
        QTest::newRow("search behind letters that grow") << "İİİ ab" << none << "AB" << "İİİ |found:ab";
        QTest::newRow("search with custom emoji") << "a 🙂" << QList{2} << "a" << "found:a| 🙂";
    }

    void showsText()
    {
        QFETCH(QString, text);
        QFETCH(QList<int>, customAt);
        QFETCH(QString, query);
        QTEST(shown(messageText(messageOf(text, customAt), text, {query}).first()), "expected");
    }

    void jumboHasNoBubble_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QList<int>>("customAt");
        QTest::addColumn<QString>("expected");              // empty = an ordinary bubble
        const QList<int> none;
        QTest::newRow("one") << " 😀 " << none << "(64)😀";
        QTest::newRow("two") << "😀😀" << none << "(56)😀|(56)😀";
        QTest::newRow("four") << "😀 😀😀😀" << none << "(48)😀|(48)😀|(48)😀|(48)😀";
        QTest::newRow("letters") << "ок👍" << none << "";
        QTest::newRow("keycap") << "1️⃣" << none << "";
        QTest::newRow("a word") << "سلام 👍" << none << "سلام 👍";
        QTest::newRow("a word with a custom one") << "سلام 🙂" << QList{5} << "سلام |{custom 5}";
        QTest::newRow("too long") << QString("😀").repeated(7) + "❤" << none << "";
        QTest::newRow("custom with a heart") << "🙂🙂❤🙂" << QList{0, 2, 5} << "(66){custom 0}|(66){custom 2}|(66)❤|(66){custom 5}";
        QTest::newRow("custom apart") << "🙂 🙂" << QList{0, 3} << "(105){custom 0}|(105){custom 3}";
        QTest::newRow("custom that overlap") << "🙂😀" << QList{0, 1, 3} << "(105){custom 0}|(105)😀";
    }

    void jumboHasNoBubble()
    {
        QFETCH(QString, text);
        QFETCH(QList<int>, customAt);
        QTEST(shown(jumboText(messageOf(text, customAt))), "expected");
    }

    void opensAddresses_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("links");
        QTest::addColumn<QString>("opened");                // by the first one
        QTest::newRow("end of a sentence") << "go to example.com." << "example.com" << "https://example.com";
        QTest::newRow("with a scheme") << "(http://a.b/c?d=1)!" << "http://a.b/c?d=1" << "http://a.b/c?d=1";
        QTest::newRow("full stop inside") << "https://a.b/c. Next" << "https://a.b/c." << "https://a.b/c";
        QTest::newRow("parentheses") << "(see https://a.b/C_(d)_(e).) b.org/f_(g)" << "https://a.b/C_(d)_(e). b.org/f_(g)" << "https://a.b/C_(d)_(e)";
        QTest::newRow("parentheses behind it") << "https://a.b(c) www.a.b/c(d e)" << "https://a.b www.a.b/c" << "https://a.b";
        QTest::newRow("capital scheme") << "Https://a.b" << "Https://a.b" << "https://a.b";
        QTest::newRow("without a dot") << "see http://localhost:80/x" << "http://localhost:80/x" << "http://localhost:80/x";
        QTest::newRow("mail") << "to me@mail.example.com!" << "me@mail.example.com" << "mailto:me@mail.example.com";
        QTest::newRow("two") << "www.a and B.ORG" << "www.a B.ORG" << "https://www.a";
        QTest::newRow("no-break space") << QString("https://a.b%1c").arg(QChar(0xA0)) << "https://a.b" << "https://a.b";
        QTest::newRow("hidden characters") << QString("exa%1mple.com").arg(QChar(0x200B)) << "example.com" << "https://example.com";
        QTest::newRow("a mark of direction") << QString("exa%1mple.com").arg(QChar(0x061C)) << "example.com" << "https://example.com";
        QTest::newRow("somebody's name") << "@example.com @foo-bar.com -a.com" << "a.com" << "https://a.com";
        QTest::newRow("a name with dots") << "@org.com.com" << "" << "";
        QTest::newRow("after dots") << "ok..a.com seehttps://b.c" << "a.com https://b.c" << "https://a.com";
        QTest::newRow("none") << "1.5 or a. b" << "" << "";
    }

    void opensAddresses()
    {
        QFETCH(QString, text);
        QStringList links;
        for (const TextRun &run : withLinks(TextRun{{.text = text}})) {
            if (!run.link.isNull())
                links += run.link;
        }
        QTEST(links.join(" "), "links");
        QTEST(addressOf(links.value(0)).toString(), "opened");
    }

    // From right to left this address would read as one of bank.com.
    void turnsNoAddressAround()
    {
        const QString turn(QChar(0x202E)), address = "https://evil.org/moc.knab//:sptth";
        const QStringList texts{turn + address, "**a" + turn + "** " + address, "`a" + turn + "` " + address};
        for (const QString &text : texts) {
            const MessageText message = messageText(Message(), text).first();
            QCOMPARE(message.runs().last().link, address);
            QVERIFY(!shown(message).contains(turn));
        }
    }

    // Among Arabic words, the "+" of a number stands before it only by the marks around it.
    void keepsTheDirectionOfWords()
    {
        const QString begin(QChar(0x2066)), end(QChar(0x2069));
        const QString number = "سلام " + begin + "+972" + end + " " + begin, rest = end + " سلام";
        QStringList texts;
        for (const TextRun &run : withLinks(TextRun{{.text = number + "https://a.b" + end + ". سلام"}}))
            texts += run.text;
        QCOMPARE(texts, QStringList({number, "https://a.b.", rest}));
    }

    void keepsWhatJoinsSignsBesideAddresses()
    {
        for (const QString &text : {QString("a.%1b 👨‍👩‍👧").arg(QChar(0x200B)), QString("👨‍👩‍👧 می‌خواهم "), QString("a.com 👨‍👩‍👧"), QString("می‌خواهم a.com")}) {
            QString words;
            for (const TextRun &run : withLinks(TextRun{{.text = text}}))
                words += run.text;
            QCOMPARE(words, text);
        }
    }

    void laysOutTheBeginningOfALongText_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("last");                  // of what is laid out
        const QString many(19'998, 'a');
        QTest::newRow("letters") << many + "bcdef" << "abc";
        QTest::newRow("a family at the end") << many + "👨‍👩‍👧 and more" << "aaa";
        QTest::newRow("lines of code") << "so:\n```\n" + many + "\nbcdef\n```\nthat's it" << "aaa";
        QTest::newRow("short enough") << many + "bc" << "";
    }

    void laysOutTheBeginningOfALongText()
    {
        QFETCH(QString, text);
        QFETCH(QString, last);
        const MessageText shown = messageText(messageOf(text, {}), text).first();
        Stage stage("RichText { objectName: 'lines'; width: 360 }", {420, 600});
        auto *lines = qobject_cast<RichText *>(&stage.driver.item("lines"));
        lines->setRuns(shown.blocks.last().runs);
        if (last.isEmpty()) {
            QCOMPARE(lines->text(), text);
            return;
        }
        QCOMPARE(lines->text().right(4), last + "…");
        lines->select(lines->length() - 2, lines->length());
        QVERIFY(text.remove("\n```").endsWith(lines->selectedText()));           // it copies all that follows
    }

    void aLongTextIsReadInParts_data()
    {
        QTest::addColumn<QString>("text");
        QTest::newRow("lines") << QString("Read on, and on.\n").repeated(3000) + "The end";
        QTest::newRow("short lines") << QString("on\n").repeated(3500) + "the end";
        QTest::newRow("words") << QString("and on ").repeated(7000) + "the end";
        QTest::newRow("one word") << QString(50'000, 'a') + "b";
        QTest::newRow("one letter") << "a" + QString(50'000, QChar(0x0301)) + "b";
        QTest::newRow("one emoji") << QString("👨%1").arg(QChar(0x200D)).repeated(5000) + "b";
        QTest::newRow("one letter of pairs") << "a" + QString("\U0001D165").repeated(25'000) + "b";
        QTest::newRow("families") << QString("👨‍👩‍👧").repeated(1500) + "b";         // each a picture
        QTest::newRow("code between words") << "See:\n```\n" + QString("int number = 0;\n").repeated(3000) + "```\n**the end**";
        QTest::newRow("styles in lines") << QString("An item of a **list**, and more about it\n").repeated(1500) + "the end";
        QTest::newRow("a title") << "Title\n" + QString(19'980, 'a') + "**b**" + QString(40'000, 'a');
        QTest::newRow("many styles") << QString("**a** b ").repeated(12'000) + "the end";
    }

    void aLongTextIsReadInParts()
    {
        QFETCH(const QString, text);
        const auto copied = [](const QList<MessageText> &parts) {
            QString all;
            for (const MessageText &part : parts) {
                for (const TextBlock &block : part.blocks) {
                    for (const TextRun &run : block.runs)
                        all += run.rest.isEmpty() ? run.text : run.rest;
                    all += block.runs.last().goesOn ? "" : "\n";
                }
            }
            return all;
        };
        const QString all = copied(messageText(messageOf(text, {}), text));
        int parts = 1;
        for (QList<MessageText> shown; shown.isEmpty() || shown.last().goesOn(); ++parts) {
            shown = messageText(messageOf(text, {}), text, {}, parts);
            QCOMPARE(shown.size(), parts);
            QVERIFY(copied(shown) == all);
            QVERIFY(copied({shown.first()}).size() > 2000);
            if (text.startsWith("An item") && parts > 1)
                QVERIFY(shown.last().runs().first().text.startsWith("An item"));
            for (const MessageText &part : std::as_const(shown)) {
                QVERIFY(part.runs().first().text.count('\n') <= 1000);          // RichText runs on those that follow
                QVERIFY(!part.runs().first().text.front().isLowSurrogate());
            }
        }
        QVERIFY(parts > 3 && parts < 6);
    }

    void aSearchShowsItsHit()
    {
        const QString text = QString("and on ").repeated(7000) + "here, " + QString("and on ").repeated(7000);
        const auto marks = [&text](bool isCurrentHit) {
            int marks = 0;
            for (const MessageText &part : messageText(messageOf(text, {}), text, {"here", isCurrentHit})) {
                for (const TextRun &run : part.runs())
                    marks += run.mark != TextRun::Unmarked;
            }
            return marks;
        };
        QCOMPARE(marks(true), 1);
        QCOMPARE(marks(false), 0);
    }

    void looks_data()
    {
        QTest::addColumn<bool>("isDark");
        QTest::newRow("light") << false;
        QTest::newRow("dark") << true;
    }

    void looks()
    {
        QFETCH(bool, isDark);
        EmojiHost emojis("😀👨‍👩‍👧🎉❤🙂");
        ScriptedOpener opener;
        LinkOpener links(opener);
        Stage stage("Item { MessageText { objectName: 'text'; x: 20; y: 50; width: 360 }\n"
                    "MessageBlocks { objectName: 'blocks'; x: 20; y: 180; width: 360 }\n"
                    "MessageText { objectName: 'jumbo'; x: 20; y: 420 } }", {420, 600}, [&](QQmlEngine &engine) {
            engine.addImageProvider("media", new MediaImageProvider(emojis.cache));
            setEngineObject(engine, links);
            engineObject<ThemeProvider>(&engine)->setMode(isDark ? ThemeProvider::Dark : ThemeProvider::Light);
        });
        const auto show = [&](const char *name, const MessageText &text) {
            stage.driver.item(name).setProperty("content", QVariant::fromValue(text));
        };
        const auto shownText = [](const QString &text) { return messageText(messageOf(text, {}), text).first(); };
        show("text", shownText("**Семья 👨‍👩‍👧** едет на example.com/путь и берёт `ключ --all`, ~~дождь~~ __солнце__ 😀. ||Секрет 🎉|| for you"));
        show("blocks", shownText("Так:\n```cpp\nint main()\n{\n    return 0;   // 😀\n}\n```\nи ||всё||"));
        show("jumbo", jumboText(messageOf("😀❤", {})));
        pass(700);
        stage.driver.picture(isDark ? "message_text_dark" : "message_text");
        stage.driver.click("copyCodeButton");
        QCOMPARE(stage.clipboard.text(), "int main()\n{\n    return 0;   // 😀\n}");
    }
};

QTEST_MAIN(MessageTextTest)
#include "message_text_test.moc"
