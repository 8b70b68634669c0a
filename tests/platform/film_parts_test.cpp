#include "kit/manual_clock.h"
#include "kit/waiting.h"
#include "platform/camera/film_parts.h"

#include <QProcess>
#include <QScopeGuard>
#include <QTcpServer>
#include <QTemporaryDir>

using namespace std::chrono_literals;

// What a camera has recorded, in one or several parts.
class FilmPartsTest : public QObject
{
    Q_OBJECT

    ManualClock m_clock;                                    // a busy machine gets all the time it needs
    QTemporaryDir m_folder;

    QString make(const QString &name, const QStringList &source)
    {
        const QString path = m_folder.filePath(name);
        QProcess::execute("ffmpeg", QStringList{"-v", "error", "-y", "-f", "lavfi"} + source + QStringList{path});
        return path;
    }

    static QCoro::Task<bool> runMissingProgram(std::unique_ptr<Ffmpeg> &ffmpeg)
    {
        const Ffmpeg::Run run = ffmpeg->start({}, "no-such-program", {}, 60s);
        const std::optional<QByteArray> output = co_await run.output;
        ffmpeg.reset();
        co_return output.has_value();
    }

private slots:
    // A camera is closed as soon as its film is there, also where none can be joined.
    void canGoWhenAProgramIsMissing()
    {
        std::optional<bool> toldThere;
        Ffmpeg::onRefusal = [&](bool isThere) { toldThere = isThere; };
        auto ffmpeg = std::make_unique<Ffmpeg>();
        QVERIFY(!resultOf(runMissingProgram(ffmpeg)));
        QVERIFY(!ffmpeg);
        QCOMPARE(toldThere, std::optional(false));
    }

    // One that the user's PATH leads to first may need libraries that it can't reach.
    void areReadByTheSystemsOwnProgram()
    {
        QTemporaryDir folder;
        QFile other(folder.filePath("true"));
        QVERIFY(other.open(QIODevice::WriteOnly) && other.write("#!/bin/sh\nexit 1\n") > 0);
        other.close();
        other.setPermissions(QFile::ReadOwner | QFile::ExeOwner);
        const QByteArray path = qgetenv("PATH");
        qputenv("PATH", folder.path().toUtf8() + ':' + path);
        const auto restore = qScopeGuard([&] { qputenv("PATH", path); });
        Ffmpeg ffmpeg;
        QVERIFY(resultOf(ffmpeg.start({}, "true", {}, 60s).output.task()).has_value());
    }

    // Small films can make it ask for all there is.
    void getLimitedMemory()
    {
        Ffmpeg ffmpeg;
        const auto canTake = [&](const char *size) {
            return resultOf(ffmpeg.start({}, "dd", {"if=/dev/null", QString("bs=%1").arg(size)}, 60s).output.task()).has_value();
        };
        QVERIFY(canTake("1G"));
        QVERIFY(!canTake("5G"));
    }

    void sayNoMoreThanThereIsRoomFor()
    {
        Ffmpeg ffmpeg;
        QVERIFY(!resultOf(ffmpeg.start({}, "yes", {}, 60s).output.task()));
    }

    // Somebody may have sent the film, and have taken over what reads it.
    void areAllThatIsReached()
    {
        const auto write = [this](const char *name) {
            QFile file(m_folder.filePath(name));
            return file.open(QIODevice::WriteOnly) && file.write("content") > 0 ? file.fileName() : QString();
        };
        const QString film = write("film"), letter = write("letter"), result = m_folder.filePath("result");
        QTcpServer neighbour;
        QVERIFY(neighbour.listen(QHostAddress::LocalHost));
        const QStringList call{"-c", QString("exec 3<>/dev/tcp/127.0.0.1/%1").arg(neighbour.serverPort())};
        QCOMPARE(QProcess::execute("bash", call), 0);
        Ffmpeg ffmpeg;
        const auto can = [&](const QString &program, const QStringList &arguments) {
            return resultOf(ffmpeg.start({film, result}, program, arguments, 60s).output.task()).has_value();
        };
        QVERIFY(can("dd", {"if=" + film, "of=" + result}));
        QVERIFY(QFileInfo(result).size() > 0);
        QVERIFY(!can("dd", {"if=" + letter}));
        QVERIFY(!can("dd", {"if=" + film, "of=" + letter}));
        can("perl", {"-e", "sysopen(my $file, $ARGV[0], 512)", film});          // O_TRUNC, without the right to write
        QVERIFY(QFileInfo(film).size() > 0);
        QVERIFY(!can("bash", call));
        QVERIFY(can("grep", {"-qP", "^CapEff:\t0*[02]$", "/proc/self/status"}));          // also as root: it could lift its limits
        for (const QString &path : {film, letter})
            QFile::remove(path);
    }

    void becomeOneFilm_data()
    {
        QTest::addColumn<int>("parts");
        QTest::addColumn<bool>("isSoundBroken");
        QTest::newRow("one") << 1 << false;
        QTest::newRow("one without its sound") << 1 << true;
        QTest::newRow("two") << 2 << false;
        QTest::newRow("two without their sound") << 2 << true;
    }
    void becomeOneFilm()
    {
        QFETCH(int, parts);
        QFETCH(bool, isSoundBroken);
        QList<FilmPart> all;
        for (int i = 0; i < parts; ++i) {
            all.append({make(QString("film%1.mp4").arg(i), {"-i", "testsrc=size=64x48:rate=10:duration=1"}),
                        make(QString("sound%1.wav").arg(i), {"-i", "sine=duration=1"}), 1s});
        }
        if (isSoundBroken)
            QFile(all.last().sound).resize(0);              // the microphone has heard nothing
        Ffmpeg ffmpeg;
        const QString film = resultOf(joinedFilm(all, m_folder.path(), 96'000, ffmpeg));
        QCOMPARE(resultOf(ffmpeg.getMediaInfo(film))->duration, parts * 1000ms);
        QCOMPARE(QDir(m_folder.path()).entryList(QDir::Files), QStringList{QFileInfo(film).fileName()});
        QFile::remove(film);
    }
};

QTEST_GUILESS_MAIN(FilmPartsTest)
#include "film_parts_test.moc"
