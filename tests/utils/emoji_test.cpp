/*
 * Checks how emoji are found in texts, turned into picture addresses and logged, and how custom
 * emoji travel as tokens and entities. A typed token such as :ce7: becomes a fallback sign in the
 * text plus an entity with its place and id; the entities go through JSON and turn the text back
 * into tokens. Places count UTF-16 units, so a simple emoji such as 👍 takes two. Small helpers
 * write results as short strings, which keeps the expected values readable.
 */
#include "config/api_config.h"
#include "utils/custom_emoji_text.h"
#include "utils/emoji.h"
#include "utils/emoji_debug_log.h"

#include <QTest>

namespace {

// The stretches of a text: its emoji in brackets.
QString stretches(const QString &text)
{
    // The two callbacks receive the plain stretches and the emoji in turn. Joining both also shows
    // that no character is lost or given twice.
    QString shown;
    forEachEmoji(text, [&](qsizetype start, qsizetype length) { shown += text.mid(start, length); },
                 [&](qsizetype start, qsizetype length) { shown += "[" + text.mid(start, length) + "]"; });
    return shown;
}

EmojiStatus custom(qint64 id, const QString &fallback)
{
    EmojiStatus emoji;
    emoji.id = id;
    emoji.emoji = fallback;
    // Both addresses are filled in, since entities without a thumb are dropped on reading.
    emoji.url = emoji.thumbUrl = "http://host/" + QString::number(id);
    return emoji;
}

QString placesOf(const CustomEmojiEntities &entities)
{
    QStringList places;
    for (const CustomEmojiEntity &entity : entities)
        places += QString("%1+%2=%3").arg(entity.offset).arg(entity.length).arg(entity.emoji.id);
    return places.join(" ");
}

QByteArray json(QByteArray text)
{
    // Test data is written with apostrophes to spare the escaping, so no value in it may contain
    // one.
    return text.replace('\'', '"');
}

QByteArray inText(const QByteArray &text)
{
    // Packs JSON into a JSON string: {'o':4} becomes "{\"o\":4}", quotes included.
    return '"' + json(text).replace('"', QByteArray(1, '\\') + '"') + '"';
}

} // namespace

class EmojiTest : public QObject
{
    Q_OBJECT

private slots:
    void findsEmojiInTexts_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("found");
        QTest::newRow("among words") << "a😀b" << "a[😀]b";
        QTest::newRow("none") << "Привет, 12 #1 *" << "Привет, 12 #1 *";
        QTest::newRow("skin tone and selector") << "👍🏽❤️❤" << "[👍🏽][❤️][❤]";
        QTest::newRow("family") << "👨‍👩‍👧👧" << "[👨‍👩‍👧][👧]";
        // Flag letters pair up from the left; the fifth has no partner and stays text.
        QTest::newRow("flags") << "🇷🇺🇫🇷🇷" << "[🇷🇺][🇫🇷]🇷";
        QTest::newRow("regional flag") << "🏴󠁧󠁢󠁥󠁮󠁧󠁿!" << "[🏴󠁧󠁢󠁥󠁮󠁧󠁿]!";
        // A digit counts only with the keycap sign after it. The selector between them may be
        // missing.
        QTest::newRow("keycaps") << "1️⃣2⃣3" << "[1️⃣][2⃣]3";
        // The joiner is taken only when another emoji follows; otherwise it stays in the text
        // after it.
        QTest::newRow("joiner without a second part") << "👨‍x" << "[👨]‍x";
        QTest::newRow("outside the set") << "🅰️™" << "🅰️™";
        // A lone first half of a surrogate pair at the end of the text must pass through without
        // reading beyond it.
        QTest::newRow("half a character") << QString(QChar(0xD83D)) << QString(QChar(0xD83D));
    }

    void findsEmojiInTexts()
    {
        QFETCH(QString, text);
        QTEST(stretches(text), "found");
    }

    void splitsTextsOfEmoji_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("pieces");
        // White space is dropped when the text holds nothing but emoji. One letter is enough to
        // keep it, as the next row shows.
        QTest::newRow("without the spaces") << "😀 😀\n👍🏽" << "😀|😀|👍🏽";
        QTest::newRow("with a letter") << "😀 a" << "😀| |a";
        QTest::newRow("nothing") << "" << "";
        // 🅰️ is no emoji for forEachEmoji, yet it must stay in one piece here, selector included.
        QTest::newRow("not all of it known") << "🅰️👨‍👩‍👧1️⃣1x" << "🅰️|👨‍👩‍👧|1️⃣|1|x";
        QTest::newRow("lone joiner") << "😀‍a" << "😀|‍|a";
    }

    void splitsTextsOfEmoji()
    {
        QFETCH(QString, text);
        QTEST(splitEmojiSequences(text).join("|"), "pieces");
    }

    void namesPictures()
    {
        // The name is made of the code points in hex, joined by dashes. The selector fe0f is left
        // out in these cases, while the joiner 200d in the family below stays.
        QCOMPARE(emojiToCodepoint("❤️"), "2764");
        QCOMPARE(emojiToCodepoint("©"), "a9");
        QCOMPARE(emojiToCodepoint("1️⃣"), "31-20e3");
        ApiConfig config;
        config.emojiImageUrl = "http://cdn";
        // This replaces the configuration of the whole process, and nothing puts the old one back
        // after the slot.
        ApiConfig::setCurrent(config);
        QCOMPARE(appleEmojiUrl("👨‍👩‍👧"), "http://cdn/npm/emoji-datasource-apple/img/apple/64/1f468-200d-1f469-200d-1f467.png");

        QVERIFY(isAppleEmojiUrl(QUrl(appleEmojiUrl("👨‍👩‍👧"))));
        // Without an emoji the address is just the folder and ".png"; taking off those four
        // characters leaves the folder with its slash.
        const QString folder = appleEmojiUrl({}).chopped(4);
        // Refused are another folder, a step up, a step up with an encoded slash, and a query
        // after a proper name.
        for (const QString &other : {QString("http://cdn/gh/stranger/1f600.png"), folder + "../1f600.png", folder + "..%2F1f600.png", folder + "1f600.png?a"})
            QVERIFY2(!isAppleEmojiUrl(QUrl(other)), qPrintable(other));
    }

    void debugLogKeepsTheNewest()
    {
        EmojiDebugLog log;
        log.logLoad("😀", "http://a", false);
        log.logLoad("😀", "http://a", true);
        // Only one of the two loads leaves a line.
        QCOMPARE(log.lines(), QStringList{"❌ FAIL: \"😀\" → http://a"});
        // Fifty matches fill the log and push the failure out. The number of failures is counted
        // apart from the lines and stays 1.
        for (int i = 0; i < 50; ++i)
            log.logMatch("👍");
        QCOMPARE(log.lines().size(), 50);
        QCOMPARE(log.lines().first(), "🔍 MATCH: \"👍\" → 1f44d");
        QCOMPARE(log.failures(), 1);
    }

    void customEmojiTravel()
    {
        const KnownEmoji known{{7, custom(7, "👍")}, {8, custom(8, "")}};
        // Emoji 7 has a fallback, 8 has none and gets 🙂, 9 is unknown, and the last id is too
        // large for 64 bits. The latter two stay as typed.
        const QString written = "hi :ce7: :ce9: :ce8::ce99999999999999999999:";
        const EncodedText encoded = encodeCustomEmoji(written, known);
        QCOMPARE(encoded.text, "hi 👍 :ce9: 🙂:ce99999999999999999999:");
        // The first sign stands after "hi " at 3. It takes two units and " :ce9: " seven more, so
        // the second begins at 12.
        QCOMPARE(placesOf(encoded.entities), "3+2=7 12+2=8");

        const QJsonObject meta{{"custom_emoji", customEmojiJson(encoded.entities)}};
        const CustomEmojiEntities read = customEmojiEntities(meta);
        QCOMPARE(read, encoded.entities);
        QCOMPARE(tokensFromEntities(encoded.text, read), written);
        QCOMPARE(emojiOf(read).value(7), known.value(7));
    }

    void readsEntities_data()
    {
        QTest::addColumn<QByteArray>("value");
        QTest::addColumn<QString>("places");
        // Entities are sorted by offset, whatever order they came in.
        QTest::newRow("out of order") << json("[{'o':4,'l':2,'id':2,'thumb':'x'},{'o':0,'l':2,'id':1,'thumb':'x'}]") << "0+2=1 4+2=2";
        // Numbers are read loosely: the text "4" counts as 4, and 2.9 is cut to 2.
        QTest::newRow("loose numbers") << json("[{'o':'4','l':2.9,'id':9,'thumb':'x'}]") << "4+2=9";
        QTest::newRow("as text") << inText("[{'o':4,'l':2,'id':9,'thumb':'x'}]") << "4+2=9";
        QTest::newRow("entry as text") << "[" + inText("{'o':4,'l':2,'id':9,'thumb':'x'}") + "]" << "4+2=9";
        QTest::newRow("object of entries")
            << json("{'a':{'o':4,'l':2,'id':9,'thumb':'x'},'b':{'o':1,'l':1,'id':3,'thumb':'x'}}") << "1+1=3 4+2=9";
        QTest::newRow("without a picture") << json("[{'o':4,'l':2,'id':9},{'o':4,'l':2,'id':9,'thumb':''}]") << "";
        QTest::newRow("without a place") << json("[{'l':2,'id':9,'thumb':'x'},5,null]") << "";
        QTest::newRow("no JSON") << inText("hello") << "";
        QTest::newRow("a number") << json("5") << "";
    }

    void readsEntities()
    {
        QFETCH(QByteArray, value);
        // The value is already JSON, so it is put between the braces as it is.
        QTEST(placesOf(customEmojiEntities(QJsonDocument::fromJson(json("{'custom_emoji':") + value + "}").object())), "places");
    }

    void coversNoWords()
    {
        // Lays one entity over the whole text and tells whether a token took its place. This is
        // allowed for a single sign only: an entity over words or over two emoji would hide what
        // was written.
        const auto covered = [](const QString &text) { return tokensFromEntities(text, {{0, text.size(), custom(1, text)}}) == ":ce1:"; };
        for (const char *sign : {"😉", "👨‍👩‍👧", "🇩🇪", "1️⃣", "🅰️", "↔️", "㊗️", "ℹ️", "©"})
            QVERIFY2(covered(sign), sign);
        for (const char *words : {"; rm -r ~", "a", "я", " ", "😉a", "😉😉"})
            QVERIFY2(!covered(words), words);
    }

    // Records from elsewhere may overlap or reach past the text: what is left stays readable.
    void leavesOutWhatHasNoRoom()
    {
        const auto entity = [](qsizetype offset, qsizetype length, qint64 id) { return CustomEmojiEntity{offset, length, custom(id, {})}; };
        QCOMPARE(tokensFromEntities("a🙂b🙂", {entity(4, 2, 6), entity(1, 2, 5)}), "a:ce5:b:ce6:");
        // The text has 6 units. The first entity starts behind it, the second would end at 7 and
        // the third starts before it, so none is used.
        QCOMPARE(tokensFromEntities("a🙂b🙂", {entity(10, 2, 6), entity(5, 2, 6), entity(-1, 2, 7)}), "a🙂b🙂");
        // The hand with its skin tone takes units 0 to 3. The second entity begins at 2, inside
        // it, and is dropped.
        QCOMPARE(tokensFromEntities("👍🏽ef", {entity(0, 4, 1), entity(2, 2, 2)}), ":ce1:ef");
        // Offset plus length would overflow here, so the end can't be found by simply adding them.
        QCOMPARE(tokensFromEntities("ab", {entity(1, std::numeric_limits<qint64>::max(), 1)}), "ab");
    }
};

QTEST_GUILESS_MAIN(EmojiTest)
#include "emoji_test.moc"
