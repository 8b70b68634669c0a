#include "random_hour.h"

// Whatever the network does, all clients end with what the service holds.
// SEEDS="100 200" tries those in between, ACTIONS says how much happens, STORY=file keeps what happened.
// With REMOVES=1 Boris takes Anna out of their group now and then, and back in.
class RandomHourTest : public QObject
{
    Q_OBJECT

public:
    static void initMain() { PassingTime::prepareProcess(); }

private slots:
    void endsEqual_data()
    {
        QTest::addColumn<quint32>("seed");
        QTest::addColumn<int>("actions");
        const QList<std::pair<quint32, int>> kept{{1002, 80}, {1003, 80}, {1004, 80}, {1017, 80}};
        const QStringList asked = qEnvironmentVariable("SEEDS").split(' ', Qt::SkipEmptyParts);
        const int actions = qEnvironmentVariableIntValue("ACTIONS");
        if (asked.isEmpty()) {
            for (const auto &[seed, count] : kept)
                QTest::addRow("seed %u", seed) << seed << count;
        } else {
            for (quint32 seed = asked.first().toUInt(); seed <= asked.last().toUInt(); ++seed)
                QTest::addRow("seed %u", seed) << seed << (actions > 0 ? actions : 1000);
        }
    }
    void endsEqual()
    {
        QFETCH(quint32, seed);
        QFETCH(int, actions);
        RandomHour hour(seed, actions, qEnvironmentVariableIsSet("REMOVES"));
        hour.live();
        hour.reconnect();
        hour.restartWithoutNetwork();
        hour.reopenChats();
        hour.sayGoodbye();
        const QStringList found = hour.differences();
        if (QFile story(qEnvironmentVariable("STORY")); story.open(QFile::WriteOnly))
            story.write(hour.story().join('\n').toUtf8());
        QVERIFY2(found.isEmpty(), qPrintable(found.mid(0, 20).join('\n')));
    }
};

QTEST_GUILESS_MAIN(RandomHourTest)
#include "random_hour_test.moc"
