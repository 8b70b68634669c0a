#include "random_hour.h"

// Whatever the network does, all clients end with what the service holds.
// SEEDS="100 200" tries those in between, ACTIONS says how much happens, STORY=file keeps what happened with the last one.
// With REMOVES=1 Boris takes Anna out of their group now and then, and back in. With OUTAGES=1 the service may be away for
// a quarter of an hour, with REFUSALS=1 it may take nothing for as long. With PROXY=1 a proxy refuses all sockets until the end.
class RandomHourTest : public QObject
{
    Q_OBJECT

public:
    static void initMain()
    {
        PassingTime::prepareProcess();
        if (qEnvironmentVariableIsSet("SEEDS"))
            qputenv("QTEST_FUNCTION_TIMEOUT", "86400000");      // that limit counts all seeds together
    }

private slots:
    void endsEqual_data()
    {
        QTest::addColumn<quint32>("seed");
        QTest::addColumn<int>("actions");
        QTest::addColumn<RandomHour::Kind>("kind");
        const RandomHour::Kind removed{.isAnnaRemoved = true}, away{.hasLongOutages = true};
        const QList<std::tuple<quint32, int, RandomHour::Kind>> kept{
            {1002, 80, {}}, {1003, 80, {}}, {1004, 80, {}}, {1017, 80, {}}, {2006, 80, removed}, {2012, 80, removed}, {305, 120, away}};
        const QStringList asked = qEnvironmentVariable("SEEDS").split(' ', Qt::SkipEmptyParts);
        const int actions = qEnvironmentVariableIntValue("ACTIONS");
        if (asked.isEmpty()) {
            for (const auto &[seed, count, kind] : kept)
                QTest::addRow("seed %u", seed) << seed << count << kind;
        } else {
            const RandomHour::Kind kind{qEnvironmentVariableIsSet("REMOVES"), qEnvironmentVariableIsSet("OUTAGES"),
                                        qEnvironmentVariableIsSet("PROXY"), qEnvironmentVariableIsSet("REFUSALS")};
            for (quint32 seed = asked.first().toUInt(); seed <= asked.last().toUInt(); ++seed)
                QTest::addRow("seed %u", seed) << seed << (actions > 0 ? actions : 1000) << kind;
        }
    }
    void endsEqual()
    {
        QFETCH(quint32, seed);
        QFETCH(int, actions);
        QFETCH(RandomHour::Kind, kind);
        RandomHour hour(seed, actions, kind);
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
