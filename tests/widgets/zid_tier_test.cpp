/*
 * Checks getZidTier against sample strings grouped by the tier each must get.
 */
#include "widgets/people/zid_tier.h"

#include <QTest>

class ZidTierTest : public QObject
{
    Q_OBJECT

private slots:
    void ranksByThePatternOfTheDigits()
    {
        // Near misses pin the borders: "0000" is gold but "000" regular, and "7890" is regular, so
        // a run can't wrap from 9 to 0.
        const QMap<ZidTier, QStringList> expected{
            {ZidTier::gold, {"0000", "77777", "121212", "9090909", "111222", "777000", "1234", "456789", "0123456789",
                             "9876", "43210", "1221", "12321", "12121", "12-34"}},
            {ZidTier::silver, {"1112", "50007", "1212", "1122", "1211", "123123", "112233", "12133", "1112220"}},
            {ZidTier::regular, {"", "7", "12", "000", "999", "1213", "1235", "7890", "8901", "١٢٣٤"}}};
        for (auto tier = expected.begin(); tier != expected.end(); ++tier) {
            // QVERIFY2 returns at the first mismatch, leaving later samples unchecked.
            for (const QString &zid : tier.value())
                QVERIFY2(getZidTier(zid) == tier.key(), qPrintable(zid));
        }
    }
};

QTEST_GUILESS_MAIN(ZidTierTest)
#include "zid_tier_test.moc"
