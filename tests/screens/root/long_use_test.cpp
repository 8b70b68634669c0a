#include "screens/root/walk/footprint.h"
#include "screens/root/walk/walker.h"
#include "widgets/pictures/recent_pictures.h"
#include "widgets/text/emoji_pictures.h"

#include <QApplication>

// Hours with the program, in which it may not grow. Without KOLTA_WALK_MINUTES it is a moment; KOLTA_WALK_SEED leads
// another way through its pages.
class LongUseTest : public QObject
{
    Q_OBJECT

    const int m_minutes = qEnvironmentVariableIntValue("KOLTA_WALK_MINUTES");
    std::unique_ptr<ServiceProcess> m_service;
    std::unique_ptr<ProgramWindow> m_kolta;
    std::unique_ptr<Walker> m_walker;
    QList<Footprint> m_footprints;                          // after each minute

    static void tell(const QString &line) { std::cerr << line.toStdString() << std::endl; }

    static ScriptedMachine machineWithPictures()
    {
        ScriptedMachine machine;
        const auto add = [&](const QString &name, const QByteArray &content) {
            const QString path = machine.home.filePath(name);
            QDir().mkpath(QFileInfo(path).path());
            QFile file(path);
            if (!file.open(QFile::WriteOnly) || file.write(content) < 0)
                qFatal("no room for pictures");
        };
        for (int number = 0; number < 12; ++number)
            add(QStringLiteral("pictures/hills%1.png").arg(number), standin::picture(number, 900, 600));
        add("pictures/notes.txt", standin::longTalk().toUtf8());
        add("videos/sunset.mp4", standin::sampleFile("video.mp4"));
        machine.cameras.cameras = {ScriptedCameras::back(), ScriptedCameras::front()};
        return machine;
    }

    void layFilesReady()                                    // for the next dialog that asks for some
    {
        const QString folder = m_kolta->machine.home.path();
        m_kolta->machine.dialogs.answers = {{folder + "/pictures/hills3.png"}};
        m_kolta->machine.dialogs.asked.clear();
    }

    void tellWhatWasMissed() const
    {
        QStringList missed;
        for (const char *module : {"Screens", "Ui"}) {
            for (const QString &file : QDir(QStringLiteral(":/qt/qml/Kolta/%1").arg(QLatin1StringView(module))).entryList({"*.qml"})) {
                if (!m_walker->visits().contains(file))
                    missed << file.chopped(4);
            }
        }
        tell("Elements that were never seen: " + missed.join(' '));
    }
    void freeWhatIsKept()                                   // only to be there sooner the next time
    {
        QQmlEngine &engine = *qmlEngine(&m_kolta->program.window());
        engineObject<EmojiPictures>(&engine)->forget();
        engineObject<RecentPictures>(&engine)->renew("nothing");
        engine.collectGarbage();
        m_kolta->program.window().update();                 // what has been drawn goes with the next frame
        settle();
    }

private slots:
    void initTestCase()
    {
        m_service = std::make_unique<ServiceProcess>();
        m_kolta = std::make_unique<ProgramWindow>(m_service->origin(), machineWithPictures());
        m_walker = std::make_unique<Walker>(*m_kolta, *m_service, std::max(1, qEnvironmentVariableIntValue("KOLTA_WALK_SEED")));
        m_walker->signIn("anna@example.org");
        tell("Every step is written to " + m_walker->logName());
    }

    // Twice it may leave something behind for the next time, and no more after that.
    void everyPageComesAndGoes()
    {
        const QList<QStringList> ways{
            {"settingsButton", "myProfileSetting"}, {"settingsButton", "devicesSetting"}, {"settingsButton", "passwordSetting"},
            {"settingsButton", "blockedUsersSetting"}, {"plusButton", "searchPeopleItem"}, {"plusButton", "createGroupItem"},
            {"channelsButton"}, {"gamesButton", "leadersTile"}, {"gamesButton", "duelTile"}, {"storiesButton", "storyRing"},
            {"chat", "chatTitleButton"}, {"selfChat"}};
        QMap<QString, int> before, after;
        for (int round = 0; round < 3; ++round) {
            for (const QStringList &way : ways) {
                for (const QString &step : way) {
                    QVERIFY2(waitUntil([&] { return m_walker->pressOne(step); }), qPrintable(step));
                    m_walker->live(500);
                }
                QVERIFY2(m_walker->goHome(), qPrintable(way.join(", ")));
            }
            QVERIFY(m_walker->tidyUp(10'000));
            freeWhatIsKept();
            before = std::exchange(after, LiveObjects::byClass());
        }
        int more = 0;
        for (auto found = after.begin(); found != after.end(); ++found)
            more += LiveObjects::isPicture(found.key()) ? 0 : *found - before.value(found.key());
        QVERIFY2(more < 30, qPrintable(Footprint::gains(before, after)));
    }

    void goesOn_data()
    {
        QTest::addColumn<int>("minute");
        for (int minute = 1; minute <= std::max(1, m_minutes); ++minute)
            QTest::addRow("minute %d", minute) << minute;
    }
    void goesOn()
    {
        QFETCH(int, minute);
        const milliseconds end = Clock::current().elapsed() + std::chrono::minutes(1);
        while ((m_minutes ? Clock::current().elapsed() < end : m_walker->steps() < 25) && !QTest::currentTestFailed()) {
            layFilesReady();
            m_walker->step();
        }
        if (m_minutes)
            m_kolta->driver.picture(QStringLiteral("walk-%1").arg(minute));
        const bool isHome = m_minutes ? m_walker->tidyUp() : m_walker->goHome();
        if (!isHome || QTest::currentTestFailed()) {
            tell("The last steps:\n" + m_walker->lastSteps());
            m_kolta->driver.picture(QStringLiteral("walk-failed-%1").arg(minute));
        }
        QVERIFY2(isHome, qPrintable("no way leads out of " + m_walker->stillOpen()));
        freeWhatIsKept();
        const QString home = m_kolta->machine.home.path();
        m_footprints << Footprint::now(Folders::below(home, home + "/cache"));
        tell(QStringLiteral("After %1 steps: %2").arg(m_walker->steps()).arg(m_footprints.last().text()));
    }

    void doesNotGrow()
    {
        if (m_footprints.size() < 20)
            QSKIP("too short for that");
        const Footprint &tenth = m_footprints[9], &last = m_footprints.last();
        const QStringList grown = last.grownSince(tenth);
        tell("New objects since the tenth minute: " + Footprint::gains(tenth.objects, last.objects));
        QVERIFY2(grown.isEmpty(), qPrintable(grown.join("; ")));
    }

    void cleanupTestCase()
    {
        if (m_minutes)
            tellWhatWasMissed();
        m_walker.reset();
        m_kolta.reset();
        m_service.reset();
    }
};

int main(int count, char **arguments)
{
    if (count == 2 && QByteArrayView(arguments[1]) == ServiceProcess::argument)
        return ServiceProcess::serve(count, arguments);
    if (!qEnvironmentVariableIsSet("QTEST_FUNCTION_TIMEOUT"))
        qputenv("QTEST_FUNCTION_TIMEOUT", "900000");
    keepPicturesApart();
    QHashSeed::setDeterministicGlobalSeed();
    LiveObjects::watch();
    QApplication application(count, arguments);
    LongUseTest test;
    return QTest::qExec(&test, application.arguments() << "-maxwarnings" << "0");
}
#include "long_use_test.moc"
