#include "kit/waiting.h"
#include "platform/camera/film_parts.h"
#include "platform/decoder_process.h"
#include "platform/picture_file.h"
#include "platform/room/desktop_rooms.h"
#include "services/media/video_transcoder.h"

#include <QProcess>
#include <QTemporaryDir>
#include <QTest>

#include <cerrno>
#include <cstddef>

#include <linux/filter.h>
#include <linux/seccomp.h>
#include <sys/prctl.h>
#include <sys/syscall.h>

using namespace std::chrono_literals;

// A system as some containers have it: from now on no process that is started here can confine itself.
static bool forbidConfinement()
{
    sock_filter rules[] = {BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr)),
                           BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, __NR_seccomp, 0, 1),
                           BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | ENOSYS),
                           BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW)};
    const sock_fprog all{std::size(rules), rules};
    return prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) == 0 && prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &all) == 0;
}

class MissingConfinementTest : public QObject
{
    Q_OBJECT

private slots:
    void nothingIsReadAndNobodyIsCalled()
    {
        QVERIFY(forbidConfinement());
        QTemporaryDir home;
        const QString path = home.filePath("picture.png");
        QImage picture(40, 30, QImage::Format_RGB32);
        picture.fill(Qt::red);
        QVERIFY(picture.save(path));
        int calls = 0;
        DecoderProcess::onRefusal = [&] { ++calls; };
        QVERIFY(!openPicture(path));
        QVERIFY(!openPicture(path));
        QTRY_COMPARE(calls, 1);
        DecoderProcess::onRefusal = nullptr;
        QCOMPARE(DesktopRooms().lack(), MediaRooms::Confinement);

        Ffmpeg::onRefusal = [&](bool isThere) { calls += isThere; };
        Ffmpeg ffmpeg;
        for (int i = 0; i < 2; ++i)
            QVERIFY(!resultOf(ffmpeg.getMediaInfo(path)));
        QCOMPARE(calls, 2);
    }

    void whatTheUserRecordsKeepsItsSound()
    {
        QVERIFY(forbidConfinement());
        QTemporaryDir folder;
        const FilmPart part{folder.filePath("film.mp4"), folder.filePath("sound.wav"), 1s};
        const QStringList sources{"-v", "error", "-f", "lavfi", "-i", "testsrc=size=64x48:duration=1", "-f", "lavfi", "-i", "sine=duration=1"};
        QCOMPARE(QProcess::execute("ffmpeg", sources + QStringList{"-map", "0", part.film, "-map", "1", part.sound}), 0);
        Ffmpeg ffmpeg;
        const QString film = resultOf(joinedFilm({part}, folder.path(), 96'000, ffmpeg));
        QVERIFY(film != part.film);
        VideoTranscoder pictures(folder.path());
        QVERIFY(!resultOf(pictures.getThumbnail(film, true)).isNull());         // no round video is sent without one
        QVERIFY(resultOf(pictures.getThumbnail(film, false)).isNull());
    }
};

QTEST_GUILESS_MAIN(MissingConfinementTest)
#include "missing_confinement_test.moc"
