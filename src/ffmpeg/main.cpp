#include "apart/small_program.h"
#include "confined/process.h"
#include "confined/system_calls.h"

#include <cstdio>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

// kolta-ffmpeg FILM RESULT PROGRAM ARGUMENTS...
// Becomes the machine's ffmpeg or ffprobe. Somebody may have sent the film: it reads that, writes the result, and reaches nobody.

namespace {

constexpr rlim_t s_memory = 4ULL << 30;                     // a film of a few kilobytes may ask for all there is

bool confine()
{
    SystemCalls calls;
    calls.allow({SCMP_SYS(execve), SCMP_SYS(arch_prctl), SCMP_SYS(set_tid_address), SCMP_SYS(access), SCMP_SYS(openat), SCMP_SYS(newfstatat),
                 SCMP_SYS(statx), SCMP_SYS(getdents64), SCMP_SYS(getcwd), SCMP_SYS(readlink), SCMP_SYS(ftruncate),
                 SCMP_SYS(dup), SCMP_SYS(dup2), SCMP_SYS(pwrite64), SCMP_SYS(poll), SCMP_SYS(select), SCMP_SYS(pselect6), SCMP_SYS(getrusage)});
    for (const int order : {F_GETFD, F_SETFD, F_DUPFD, F_DUPFD_CLOEXEC})
        calls.allow(SCMP_SYS(fcntl), SCMP_A1(SCMP_CMP_EQ, scmp_datum_t(order)));
    return calls.allowNoOther();
}

} // namespace

int main(int count, char **arguments)
{
    constexpr int laterThanWindows = 5;
    if (count < 4)
        return 1;
    confined::begin("kolta-ffmpeg");
    confined::endWithParent();
    confined::limitMemory(s_memory, s_memory);
    [[maybe_unused]] const int order = nice(laterThanWindows);
    close(open(arguments[2], O_WRONLY | O_CREAT | O_CLOEXEC, S_IRUSR | S_IWUSR));          // later it can make no file
    if (!confined::hideFiles({arguments[1], arguments[3]}, arguments[2]) || !confine()) {
        std::fputs("the system can't confine it\n", stderr);
        return SmallProgram::cannotBeConfined;
    }
    execv(arguments[3], arguments + 3);
    std::perror(arguments[3]);
    return 1;
}
