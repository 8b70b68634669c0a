#include "kit/waiting.h"
#include "platform/decoder_process.h"
#include "platform/ffmpeg.h"
#include "platform/picture_file.h"
#include "platform/room/desktop_rooms.h"

#include <QTemporaryDir>
#include <QTest>

#include <cerrno>
#include <cstddef>

#include <linux/filter.h>
#include <linux/seccomp.h>
#include <sys/prctl.h>
#include <sys/syscall.h>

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

        Ffmpeg::onRefusal = [&] { ++calls; };
        Ffmpeg ffmpeg;
        for (int i = 0; i < 2; ++i)
            QVERIFY(!resultOf(ffmpeg.getMediaInfo(path)));
        QCOMPARE(calls, 2);
    }
};

QTEST_GUILESS_MAIN(MissingConfinementTest)
#include "missing_confinement_test.moc"
