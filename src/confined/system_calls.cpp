#include "system_calls.h"

#include <cerrno>

#include <fcntl.h>
#include <sched.h>
#include <sys/mman.h>
#include <sys/prctl.h>

SystemCalls::SystemCalls() : m_rules(seccomp_init(SCMP_ACT_ERRNO(ENOSYS)), seccomp_release), m_isComplete(m_rules != nullptr)
{
    // memory and threads
    allow({SCMP_SYS(munmap), SCMP_SYS(mremap), SCMP_SYS(mprotect), SCMP_SYS(madvise), SCMP_SYS(brk), SCMP_SYS(futex), SCMP_SYS(eventfd2),
           SCMP_SYS(membarrier), SCMP_SYS(set_robust_list), SCMP_SYS(rseq), SCMP_SYS(sched_yield), SCMP_SYS(sched_getaffinity),
           SCMP_SYS(gettid), SCMP_SYS(getpid), SCMP_SYS(exit), SCMP_SYS(exit_group)});
    // Its own memory is what the limit counts: none that is shared with nobody, and no stack that grows.
    allow(SCMP_SYS(mmap), SCMP_A3(SCMP_CMP_MASKED_EQ, MAP_ANONYMOUS | MAP_GROWSDOWN, 0));
    allow(SCMP_SYS(mmap), SCMP_A3(SCMP_CMP_MASKED_EQ, MAP_ANONYMOUS | MAP_GROWSDOWN | MAP_TYPE, MAP_ANONYMOUS | MAP_PRIVATE));
    allow(SCMP_SYS(clone), SCMP_A0(SCMP_CMP_MASKED_EQ, CLONE_THREAD, CLONE_THREAD));
    allow(SCMP_SYS(prctl), SCMP_A0(SCMP_CMP_EQ, PR_SET_NAME));
    allow(SCMP_SYS(prlimit64), SCMP_A0(SCMP_CMP_EQ, 0));

    // what is open
    allow({SCMP_SYS(recvmsg), SCMP_SYS(sendto), SCMP_SYS(read), SCMP_SYS(pread64), SCMP_SYS(readv), SCMP_SYS(lseek), SCMP_SYS(fstat),
           SCMP_SYS(close), SCMP_SYS(write), SCMP_SYS(writev)});
    allow(SCMP_SYS(newfstatat), SCMP_A3(SCMP_CMP_MASKED_EQ, AT_EMPTY_PATH, AT_EMPTY_PATH));
    allow(SCMP_SYS(statx), SCMP_A2(SCMP_CMP_MASKED_EQ, AT_EMPTY_PATH, AT_EMPTY_PATH));
    allow(SCMP_SYS(fcntl), SCMP_A1(SCMP_CMP_EQ, F_GETFL));

    // time, signals, chance
    allow({SCMP_SYS(clock_gettime), SCMP_SYS(clock_nanosleep), SCMP_SYS(nanosleep), SCMP_SYS(gettimeofday), SCMP_SYS(setitimer),
           SCMP_SYS(restart_syscall), SCMP_SYS(rt_sigaction), SCMP_SYS(rt_sigprocmask), SCMP_SYS(rt_sigreturn), SCMP_SYS(sigaltstack),
           SCMP_SYS(getrandom), SCMP_SYS(uname), SCMP_SYS(sysinfo)});
}

void SystemCalls::allow(std::initializer_list<int> calls)
{
    for (const int call : calls)
        allow(call);
}

bool SystemCalls::allowNoOther()
{
    return m_isComplete && seccomp_attr_set(m_rules.get(), SCMP_FLTATR_CTL_TSYNC, 1) == 0 && seccomp_load(m_rules.get()) == 0;
}
