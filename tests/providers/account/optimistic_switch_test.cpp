#include "providers/account/optimistic_switch.h"

#include "kit/waiting.h"

class OptimisticSwitchTest : public QObject
{
    Q_OBJECT

    bool m_shown = false;
    QList<std::pair<bool, Deferred<bool>>> m_sent;
    OptimisticSwitch m_switch{{.shown = [this] { return m_shown; },
                               .show = [this](bool isOn) { m_shown = isOn; },
                               .send = [this](bool isOn) { return m_sent.emplaceBack(isOn, Deferred<bool>()).second.task(); }}};
    Turns m_accounts;

    void refuse(int change) { m_sent[change].second.fail(std::make_exception_ptr(std::runtime_error("no"))); }

private slots:
    void init()
    {
        m_shown = false;
        m_sent.clear();
        m_accounts.next();
    }

    // Answers in their order: a digit takes that change, a letter refuses it, "a" the first.
    void endsWhereTheServiceStands_data()
    {
        QTest::addColumn<QString>("answers");
        QTest::addColumn<bool>("isOn");
        QTest::newRow("taken") << "0" << true;
        QTest::newRow("refused") << "a" << false;
        QTest::newRow("both refused") << "ab" << false;
        QTest::newRow("the second refused") << "0b" << true;
        QTest::newRow("the second refused first") << "b0" << true;
        QTest::newRow("the first answered last") << "10" << false;
        QTest::newRow("the last of three taken") << "2ab" << true;
    }
    void endsWhereTheServiceStands()
    {
        QFETCH(QString, answers);
        std::vector<QCoro::Task<>> flips;
        while (qsizetype(flips.size()) < answers.size()) {
            flips.push_back(m_switch.flip(m_accounts.current()));
            QCOMPARE(m_shown, flips.size() % 2 == 1);
        }
        for (const QChar answer : answers) {
            if (answer.isDigit()) {
                auto &[wanted, request] = m_sent[answer.digitValue()];
                request.resolve(wanted);
                resultOf(std::move(flips[answer.digitValue()]));
            } else {
                refuse(answer.unicode() - 'a');
                failureOf<std::runtime_error>(std::move(flips[answer.unicode() - 'a']));
            }
        }
        QTEST(m_shown, "isOn");
    }

    void aLateAnswerLeavesTheNextAccountAlone()
    {
        auto before = m_switch.flip(m_accounts.current());
        m_accounts.next();
        auto now = m_switch.flip(m_accounts.current());     // theirs was on
        refuse(1);
        failureOf<std::runtime_error>(std::move(now));
        QVERIFY(m_shown);
        refuse(0);
        failureOf<std::runtime_error>(std::move(before));
        QVERIFY(m_shown);
    }
};

QTEST_MAIN(OptimisticSwitchTest)
#include "optimistic_switch_test.moc"
