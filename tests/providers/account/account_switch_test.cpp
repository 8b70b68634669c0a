#include "busy_accounts.h"

// Nothing of one account is ever seen, sent or stored in the other, and nothing is lost.
// SEEDS="100 200" tries those in between, SWITCHES says how many.
class AccountSwitchTest : public QObject
{
    Q_OBJECT

public:
    static void initMain() { PassingTime::prepareProcess(); }

private slots:
    void accountsStayApart_data()
    {
        QTest::addColumn<quint32>("seed");
        const QStringList asked = qEnvironmentVariable("SEEDS", "1").split(' ', Qt::SkipEmptyParts);
        for (quint32 seed = asked.first().toUInt(); seed <= asked.last().toUInt(); ++seed)
            QTest::addRow("seed %u", seed) << seed;
    }
    void accountsStayApart()
    {
        QFETCH(quint32, seed);
        const int wanted = qEnvironmentVariableIntValue("SWITCHES");
        BusyAccounts accounts(seed);
        accounts.live(wanted > 0 ? wanted : 300);
        accounts.comeToRest();
        QVERIFY(accounts.switches() > (wanted > 0 ? wanted : 300));
        QVERIFY2(accounts.found().isEmpty(), qPrintable(accounts.found().mid(0, 20).join('\n')));
    }
};

QTEST_GUILESS_MAIN(AccountSwitchTest)
#include "account_switch_test.moc"
