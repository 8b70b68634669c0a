#include "process.h"

#include "apart/message_socket.h"
#include "apart/small_program.h"

#include <algorithm>
#include <csignal>
#include <map>

#include <fcntl.h>
#include <linux/capability.h>
#include <linux/landlock.h>
#include <malloc.h>
#include <poll.h>
#include <pthread.h>
#include <sys/prctl.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/time.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace std::chrono;

// Root could else lift every limit, and lead the machine's network elsewhere. It still reads files that belong to others.
static void leavePowers()
{
    __user_cap_header_struct head{_LINUX_CAPABILITY_VERSION_3, 0};
    __user_cap_data_struct powers[_LINUX_CAPABILITY_U32S_3];
    syscall(SYS_capget, &head, powers);
    powers[1] = {};
    powers[0].permitted &= 1 << CAP_DAC_OVERRIDE;
    powers[0].effective = powers[0].permitted;
    powers[0].inheritable = 0;
    syscall(SYS_capset, &head, powers);
}

void confined::begin(const char *name)
{
    constexpr std::size_t mostStack = 1 << 20;      // of each thread; all of them count as memory
    constexpr int mostWhole = 256 << 10;            // larger blocks of memory go back at once
    constexpr rlimit mostHaste{200'000, 200'000};   // µs without a pause, for what may come before all other programs
    close_range(STDERR_FILENO + 1, ~0U, 0);         // whatever else the program has open
    prctl(PR_SET_NAME, name);
    prctl(PR_SET_DUMPABLE, 0);                      // nobody needs a report of its end, or looks into it
    setrlimit(RLIMIT_RTTIME, &mostHaste);
    leavePowers();
    mallopt(M_MMAP_THRESHOLD, mostWhole);
    pthread_attr_t threads;
    pthread_attr_init(&threads);
    pthread_attr_setstacksize(&threads, mostStack);
    pthread_setattr_default_np(&threads);
}

// An order may be long in coming. Nobody waits for a copy that ends: one whose file lies on a dead network takes for ever.
static void buryUntilAnOrder(std::vector<pid_t> &ending)
{
    constexpr int longestPause = 60'000;            // ms
    pollfd order{SmallProgram::socketHandle, POLLIN, 0};
    int pause = 0;
    do {
        std::erase_if(ending, [](pid_t copy) { return waitpid(copy, nullptr, WNOHANG) != 0; });
        pause = std::min(2 * pause + 1, longestPause);
    } while (!ending.empty() && poll(&order, 1, pause) == 0);
}

void confined::startCopies(const std::function<void()> &read)
{
    const pid_t own = getpid();
    std::map<std::uint32_t, pid_t> copies;
    std::vector<pid_t> ending;
    SmallProgram::Order order;
    for (int socket; buryUntilAnOrder(ending), receiveMessage(SmallProgram::socketHandle, order, socket);) {
        if (socket < 0) {
            siginfo_t end = {};
            if (const auto copy = copies.extract(order.copy)) {
                kill(copy.mapped(), SIGKILL);       // which changes nothing about one that has ended by itself
                if (order.kind == SmallProgram::Order::Mourn)
                    waitid(P_PID, id_t(copy.mapped()), &end, WEXITED);
                else
                    ending.push_back(copy.mapped());
            }
            if (order.kind == SmallProgram::Order::Mourn)
                sendMessage(SmallProgram::socketHandle, SmallProgram::Death{order.copy, end.si_code, end.si_status});
        } else if (const pid_t copy = fork(); copy == 0) {
            endWithParent();
            if (getppid() != own)
                _exit(0);
            leaveThreads();
            dup2(socket, SmallProgram::socketHandle);
            close(socket);
            read();
            _exit(0);                               // what is still open needs no tidying
        } else {
            if (copy > 0)                           // else there is none, and -1 would mean everybody's when it ends
                copies[order.copy] = copy;
            close(socket);
        }
    }
    _exit(0);
}

void confined::endWithParent()
{
    prctl(PR_SET_PDEATHSIG, SIGKILL);
}

void confined::leaveThreads()
{
    rlimit threads;                                 // of all of the user's programs together: they may have more than half by themselves
    getrlimit(RLIMIT_NPROC, &threads);
    if (threads.rlim_cur != RLIM_INFINITY)
        threads.rlim_cur -= threads.rlim_cur / 8;
    threads.rlim_max = threads.rlim_cur;            // the others have lifted theirs no further, either
    setrlimit(RLIMIT_NPROC, &threads);
}

void confined::beSilent()
{
    const int nowhere = open("/dev/null", O_WRONLY | O_CLOEXEC);
    for (const int log : {STDOUT_FILENO, STDERR_FILENO})
        dup2(nowhere, log);
    close(nowhere);
}

void confined::limitMemory(rlim_t most, rlim_t mostEver)
{
    constexpr rlimit handles{1024, 1024};           // what waits in pipes is memory, too
    setrlimit(RLIMIT_NOFILE, &handles);
#ifndef __SANITIZE_ADDRESS__                        // which reserves far more for its notes
    rlimit limit;
    getrlimit(RLIMIT_DATA, &limit);
    limit.rlim_max = std::min(mostEver, limit.rlim_max);
    limit.rlim_cur = std::min(most, limit.rlim_max);
    setrlimit(RLIMIT_DATA, &limit);
#endif
}

void confined::letFilesGrow(rlim_t most)
{
    const rlimit limit{most, most};
    setrlimit(RLIMIT_FSIZE, &limit);
}

void confined::endFirst()
{
    prctl(PR_SET_DUMPABLE, 1);                      // else it may not say so
    if (const int order = open("/proc/self/oom_score_adj", O_WRONLY | O_CLOEXEC); order >= 0) {
        [[maybe_unused]] const ssize_t written = write(order, "1000", 4);
        close(order);
    }
    prctl(PR_SET_DUMPABLE, 0);
}

bool confined::hideFiles(std::vector<std::string> seen, const std::string &written)
{
    constexpr std::uint64_t reading = LANDLOCK_ACCESS_FS_READ_FILE | LANDLOCK_ACCESS_FS_EXECUTE;
    constexpr landlock_ruleset_attr whatever{.handled_access_fs = (LANDLOCK_ACCESS_FS_MAKE_SYM << 1) - 1};
    const int rules = int(syscall(SYS_landlock_create_ruleset, &whatever, sizeof whatever, 0));
    const auto allow = [rules](const std::string &place, std::uint64_t rights) {
        struct stat facts = {};
        const int handle = open(place.c_str(), O_PATH | O_CLOEXEC);
        const bool isFolder = fstat(handle, &facts) == 0 && S_ISDIR(facts.st_mode);
        const landlock_path_beneath_attr rule{rights | (isFolder ? LANDLOCK_ACCESS_FS_READ_DIR : 0), handle};
        syscall(SYS_landlock_add_rule, rules, LANDLOCK_RULE_PATH_BENEATH, &rule, 0);
        close(handle);
    };
    seen.insert(seen.end(), {"/usr", "/lib", "/lib64", "/etc", "/sys", "/proc/self", "/proc/sys", "/dev/urandom"});
    for (const std::string &place : seen)
        allow(place, reading);
    for (const std::string &place : {written, std::string("/dev/null")})
        allow(place, LANDLOCK_ACCESS_FS_READ_FILE | LANDLOCK_ACCESS_FS_WRITE_FILE);
    prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0);
    const bool isHidden = syscall(SYS_landlock_restrict_self, rules, 0) == 0;
    close(rules);
    return isHidden;
}

microseconds confined::spendAtMost(microseconds time)
{
    const auto whole = floor<seconds>(time);
    const itimerval patience{{}, {whole.count(), (time - whole).count()}};
    itimerval left;
    setitimer(ITIMER_PROF, &patience, &left);
    return seconds(left.it_value.tv_sec) + microseconds(left.it_value.tv_usec);
}
