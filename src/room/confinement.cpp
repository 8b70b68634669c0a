#include "confinement.h"

#include "confined/process.h"
#include "confined/system_calls.h"

#include <QDir>
#include <QFileInfo>

#include <fcntl.h>
#include <sched.h>
#include <sys/ioctl.h>
#include <sys/socket.h>

namespace {

// Names are looked up there; the file often lies in a folder of /run. Where there is none, its folder would be the one that the program
// was started in.
std::string nameServersFolder()
{
    const QString file = QFileInfo(QStringLiteral("/etc/resolv.conf")).canonicalFilePath();
    return file.isEmpty() ? std::string() : QFileInfo(file).path().toStdString();
}

// Without a sound server, programs share the card through memory and a process that the first of them starts. This leaves a way
// to the desktop's other programs, too.
void allowSoundCards(SystemCalls &calls)
{
    calls.allow({SCMP_SYS(openat), SCMP_SYS(ioctl), SCMP_SYS(socket), SCMP_SYS(semget), SCMP_SYS(semop), SCMP_SYS(semctl), SCMP_SYS(shmget),
                 SCMP_SYS(shmat), SCMP_SYS(shmdt), SCMP_SYS(shmctl), SCMP_SYS(clone), SCMP_SYS(wait4), SCMP_SYS(setsid), SCMP_SYS(chmod)});
}

} // namespace

bool hideUsersFiles()
{
    std::vector<std::string> seen{nameServersFolder()};
    for (const char *place : {".config/pulse", ".asoundrc"})
        seen.push_back(QDir::home().filePath(QLatin1String(place)).toStdString());
    return confined::hideFiles(seen, "/dev/snd");
}

bool confineToCall(bool hasSoundServer)
{
    confined::beSilent();
    SystemCalls calls;
    // the network
    for (const int family : {AF_INET, AF_INET6})
        calls.allow(SCMP_SYS(socket), SCMP_A0(SCMP_CMP_EQ, scmp_datum_t(family)));
    calls.allow(SCMP_SYS(socket), SCMP_A0(SCMP_CMP_EQ, AF_NETLINK), SCMP_A2(SCMP_CMP_EQ, 0));       // which addresses this machine has
    calls.allow({SCMP_SYS(connect), SCMP_SYS(bind), SCMP_SYS(listen), SCMP_SYS(accept4), SCMP_SYS(shutdown), SCMP_SYS(getsockname),
                 SCMP_SYS(getpeername), SCMP_SYS(getsockopt), SCMP_SYS(setsockopt), SCMP_SYS(sendmsg), SCMP_SYS(sendmmsg), SCMP_SYS(recvfrom),
                 SCMP_SYS(recvmmsg), SCMP_SYS(poll), SCMP_SYS(ppoll), SCMP_SYS(select), SCMP_SYS(pselect6), SCMP_SYS(epoll_create),
                 SCMP_SYS(epoll_create1), SCMP_SYS(epoll_ctl), SCMP_SYS(epoll_wait), SCMP_SYS(epoll_pwait), SCMP_SYS(pipe2)});
    // On a busy machine sound and pictures come first, where the user may ask for that. Nobody else can be made to come last.
    calls.allow({SCMP_SYS(sched_get_priority_min), SCMP_SYS(sched_get_priority_max)});
    calls.allow(SCMP_SYS(sched_setscheduler), SCMP_A1(SCMP_CMP_EQ, SCHED_FIFO));
    calls.allow(SCMP_SYS(ioctl), SCMP_A1(SCMP_CMP_EQ, FIONREAD));
    for (const int deed : {F_SETFL, F_GETFD, F_SETFD, F_DUPFD_CLOEXEC})             // never F_SETOWN, which sends signals to others
        calls.allow(SCMP_SYS(fcntl), SCMP_A1(SCMP_CMP_EQ, scmp_datum_t(deed)));
    // files that aren't hidden, to be read
    calls.allow(SCMP_SYS(openat), SCMP_A2(SCMP_CMP_MASKED_EQ, O_ACCMODE | O_CREAT | O_TRUNC, O_RDONLY));
    calls.allow({SCMP_SYS(newfstatat), SCMP_SYS(statx), SCMP_SYS(getdents64), SCMP_SYS(readlink), SCMP_SYS(readlinkat), SCMP_SYS(access)});
    if (!hasSoundServer && QFileInfo::exists(QStringLiteral("/dev/snd")))
        allowSoundCards(calls);
    return calls.allowNoOther();
}
