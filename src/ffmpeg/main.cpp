#include "apart/small_program.h"
#include "confined/process.h"
#include "confined/system_calls.h"

#include <cstdio>

#include <fcntl.h>
#include <poll.h>
#include <sys/stat.h>
#include <unistd.h>

// kolta-ffmpeg FILM RESULT PROGRAM ARGUMENTS...
// Becomes the machine's ffmpeg or ffprobe. Somebody may have sent the film: it reads that, writes the result, and reaches nobody.

namespace {

constexpr rlim_t s_memory = 4ULL << 30;                     // a film of a few kilobytes may ask for all there is

// A copy is smaller than its film, as a rule. Of one's own films there may be a folder.
rlim_t mostOfResult(const char *film)
{
    constexpr rlim_t growth = 1ULL << 30;
    struct stat facts;
    return stat(film, &facts) == 0 && S_ISREG(facts.st_mode) ? rlim_t(facts.st_size) + growth : RLIM_INFINITY;
}

bool confine()
{
    SystemCalls calls;
    calls.allow({SCMP_SYS(execve), SCMP_SYS(arch_prctl), SCMP_SYS(set_tid_address), SCMP_SYS(access), SCMP_SYS(newfstatat), SCMP_SYS(statx),
                 SCMP_SYS(getdents64), SCMP_SYS(getcwd), SCMP_SYS(readlink), SCMP_SYS(ftruncate), SCMP_SYS(dup), SCMP_SYS(dup2),
                 SCMP_SYS(pwrite64), SCMP_SYS(poll), SCMP_SYS(select), SCMP_SYS(pselect6), SCMP_SYS(getrusage)});
    // What is opened only to be read could be emptied all the same.
    calls.allow(SCMP_SYS(openat), SCMP_A2(SCMP_CMP_MASKED_EQ, O_ACCMODE | O_TRUNC, O_RDONLY));
    for (const int writing : {O_WRONLY, O_RDWR})
        calls.allow(SCMP_SYS(openat), SCMP_A2(SCMP_CMP_MASKED_EQ, O_ACCMODE, scmp_datum_t(writing)));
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
    if (pollfd program{STDIN_FILENO, 0, 0}; poll(&program, 1, 0) > 0)                       // which has ended before that held
        return 1;
    confined::leaveThreads();
    confined::endFirst();
    confined::limitMemory(s_memory, s_memory);
    confined::letFilesGrow(mostOfResult(arguments[1]));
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
