/*
 * Checks that breakEndlessSpaces lets no run of white space grow past 30,000 characters, even over
 * several parts, and leaves ordinary text alone.
 */
#include "utils/endless_spaces.h"

#include <QTest>

class EndlessSpacesTest : public QObject
{
    Q_OBJECT

private slots:
    void areBrokenAcrossParts()
    {
        QString whole;
        for (const qsizetype length : {30'000, 30'000, 29'999, 60'001}) {
            QString part(length, u'\t');
            // The second argument tells how much text came before this part, which lets breaks
            // take earlier parts into account. The run is measured over the joined text for the
            // same reason.
            breakEndlessSpaces(part, whole.size());
            whole += part;
        }
        qsizetype longest = 0, row = 0;
        for (const QChar letter : std::as_const(whole)) {
            row = letter == u'\t' ? row + 1 : 0;
            longest = std::max(longest, row);
        }
        QVERIFY(longest <= 30'000);
    }
    void leaveWhatSomebodyWrote()
    {
        // 90,000 characters in all, but no run of white space is longer than five.
        const QString code = QString("    if (a)\n\t\tb();\n").repeated(5'000);
        QString read = code;
        breakEndlessSpaces(read);
        QCOMPARE(read, code);
    }
};

QTEST_GUILESS_MAIN(EndlessSpacesTest)
#include "endless_spaces_test.moc"
