#include "kit/waiting.h"
#include "platform/camera/film_parts.h"

#include <QProcess>
#include <QTemporaryDir>

using namespace std::chrono_literals;

// What a camera has recorded, in one or several parts.
class FilmPartsTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_folder;

    QString make(const QString &name, const QStringList &source)
    {
        const QString path = m_folder.filePath(name);
        QProcess::execute("ffmpeg", QStringList{"-v", "error", "-y", "-f", "lavfi"} + source + QStringList{path});
        return path;
    }

private slots:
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
