/*
 * Checks small functions that turn numbers and strings into text for display: sizes, lengths of
 * time, counted Russian nouns, and strings cut by visible characters. A row for sizes or times
 * holds one number and the text that each function makes of it, so its list must follow the order
 * in which the slot calls the functions. The emoji table uses a count of 0 for texts that are not
 * emoji alone.
 */
#include "utils/graphemes.h"
#include "utils/plural.h"
#include "utils/size_text.h"
#include "utils/time_text.h"
#include "utils/zid.h"

#include <QTest>

class TextsTest : public QObject
{
Q_OBJECT

private slots:
    void sizes_data()
    {
        QTest::addColumn<qint64>("bytes");
        QTest::addColumn<QStringList>("texts");         // in the order of size_text.h
        QTest::newRow("bytes") << qint64(500) << QStringList{"500 B", "500 B", "0.5 KB", "500 B", "0 KB", "500 Б", "500 Б"};
        QTest::newRow("kilobytes") << qint64(1536)
            << QStringList{"1.5 KB", "1.5 KB", "1.5 KB", "2 KB", "2 KB", "1.5 КБ", "1.5 КБ"};
        // One byte less than a megabyte. The unit is chosen before rounding, so 1023.999 becomes
        // "1024.0 KB" and not "1.0 MB".
        QTest::newRow("nearly a megabyte") << qint64(1048575)
            << QStringList{"1024.0 KB", "1024.0 KB", "1024.0 KB", "1024 KB", "1024 KB", "1024.0 КБ", "1024.0 КБ"};
        // Multiplied before it is divided, which keeps the 2.5 exact in whole numbers: 2621440
        // bytes.
        QTest::newRow("megabytes") << qint64(1048576) * 5 / 2
            << QStringList{"2.5 MB", "2.5 MB", "2.5 MB", "2.5 MB", "2.5 MB", "2.5 МБ", "3 МБ"};
        // 5 << 30 does not fit into 32 bits, hence qint64 from the start. Forms that stop at
        // megabytes write 1.25 * 1024 = 1280.
        QTest::newRow("gigabytes") << (qint64(1) << 30) * 5 / 4
            << QStringList{"1.25 GB", "1280.0 MB", "1280.0 MB", "1280.0 MB", "1280.0 MB", "1.25 ГБ", "1.25 ГБ"};
    }
    void sizes()
    {
        QFETCH(qint64, bytes);
        QFETCH(QStringList, texts);
        using namespace size_text;
        QStringList written;
        // All functions in the braces must have the same signature, or the type of the list cannot
        // be deduced.
        for (const auto form : {full, upToMegabytes, fromKilobytes, rounded, roundedFromKilobytes, russian, russianStorage})
            written += form(bytes);
        QCOMPARE(written, texts);
    }

    void durations_data()
    {
        QTest::addColumn<qint64>("seconds");
        QTest::addColumn<QStringList>("texts");         // in the order of time_text.h
        QTest::newRow("none") << qint64(0) << QStringList{"00:00", "00:00", "00:00", "00:00", "0:00"};
        // A negative length counts as none.
        QTest::newRow("nonsense") << qint64(-5) << QStringList{"00:00", "00:00", "00:00", "00:00", "0:00"};
        QTest::newRow("minutes") << qint64(247) << QStringList{"04:07", "04:07", "04:07", "04:07", "4:07"};
        // 3725 seconds are 62 minutes and 5 seconds. withinHour leaves out the full hour, so it
        // suits only lengths below one.
        QTest::newRow("an hour") << qint64(3725) << QStringList{"62:05", "02:05", "1:02:05", "01:02:05", "62:05"};
    }
    void durations()
    {
        QFETCH(qint64, seconds);
        QFETCH(QStringList, texts);
        using namespace time_text;
        QStringList written;
        for (const auto form : {minutesAndSeconds, withinHour, withHours, callLength, countdown})
            written += form(seconds);
        QCOMPARE(written, texts);
    }

    void participants()
    {
        // The last digit decides, so 21 goes with 1 and 1002 with 2, except that 11 to 14 take the
        // form of 5; hence 11, 12 and 111.
        const std::pair<int, QString> cases[] = {{0, "0 участников"},   {1, "1 участник"},    {3, "3 участника"},
                                                 {5, "5 участников"},   {11, "11 участников"}, {12, "12 участников"},
                                                 {21, "21 участник"},   {24, "24 участника"}, {111, "111 участников"},
                                                 {1002, "1002 участника"}};
        for (const auto &[number, text] : cases)
            QCOMPARE(participantsRu(number), text);
    }

    void officialZid()
    {
        QVERIFY(isOfficialZid("0000"));
        QVERIFY(!isOfficialZid("000") && !isOfficialZid("0001") && !isOfficialZid(QString()));
    }

    void cutting()
    {
        // One visible character of three emoji and two invisible joiners, eight QChars in all;
        // cutting by QChar would tear it apart.
        const QString family = "👨‍👩‍👧";
        QCOMPARE(graphemes::count("a" + family + "é🇷🇺"), 4);
        QCOMPARE(graphemes::first(family + "b"), family);
        QCOMPARE(graphemes::initial("élan"), "É");
        QCOMPARE(graphemes::initial(""), "?");
        // A direction mark and a filler, both invisible, and a blank are passed over to reach the
        // "a"; if nothing visible is left, as below, the answer is "?".
        QCOMPARE(graphemes::initial(QString(QChar(0x200F)) + QChar(0x3164) + " anna"), "A");
        QCOMPARE(graphemes::initial(QString(QChar(0x200B))), "?");
        QCOMPARE(graphemes::shortened(family.repeated(3), 3), family.repeated(3));
        QCOMPARE(graphemes::shortened(family.repeated(3), 2), family.repeated(2) + "…");
        // Six characters exceed the limit of 5, so 2 are kept and the ending is added. Without a
        // third argument, as above, as many are kept as the limit allows.
        QCOMPARE(graphemes::shortened("abcdef", 5, 2, "..."), "ab...");
        QCOMPARE(graphemes::count(""), 0);
    }

    void onlyEmoji_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<int>("count");                 // 0 = not only emoji
        QTest::newRow("one") << "😀" << 1;
        // Blanks before the hearts do no harm, while one between or behind the faces below does.
        QTest::newRow("heart with its selector") << " ❤️ ❤️" << 2;
        QTest::newRow("blank between") << "😀 😀" << 0;
        QTest::newRow("blank at the end") << "😀 " << 0;
        // The tone counts as an emoji of its own, though both are drawn as one.
        QTest::newRow("skin tone") << "👍🏽" << 2;
        QTest::newRow("keycap") << "1️⃣" << 0;
        QTest::newRow("words") << "ok👍" << 0;
        QTest::newRow("blanks") << "  " << 0;
        QTest::newRow("empty") << "" << 0;
    }
    void onlyEmoji()
    {
        QFETCH(QString, text);
        QFETCH(int, count);
        QCOMPARE(graphemes::isOnlyEmoji(text), count > 0);
        // emojiCount is asked only about texts that passed isOnlyEmoji; for others nothing is laid
        // down here.
        if (count > 0)
            QCOMPARE(graphemes::emojiCount(text), count);
    }
};

QTEST_GUILESS_MAIN(TextsTest)
#include "texts_test.moc"
