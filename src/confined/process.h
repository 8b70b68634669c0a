#pragma once

#include <chrono>
#include <functional>
#include <string>
#include <vector>

#include <sys/resource.h>

// What a small program does with itself before it reads anything of a stranger's.
namespace confined {

void begin(const char *name);                       // first of all; only the first three handles stay open

// From now on this process starts a copy of itself for each thing that the program wants read. See SmallProgram.
[[noreturn]] void startCopies(const std::function<void()> &read);

void endWithParent();                               // whatever this process has become by then
void leaveThreads();                                // the last eighth of those that the user may have; root has no such limit
void beSilent();                                    // a stranger can ask for millions of warnings
void limitMemory(rlim_t most, rlim_t mostEver = RLIM_INFINITY);     // of its own; what is shared doesn't count
void letFilesGrow(rlim_t most);                     // those that lie in memory don't count, either
void endFirst();                                    // when the machine has no memory left

// From now on this thread, and all that it starts, opens only the system's files and what is `seen`, and writes only what is there and
// `written`. Each may be a folder. False where the system can't see to that.
bool hideFiles(std::vector<std::string> seen, const std::string &written);

// The kernel ends the process when it computes for longer. Answers what was left of the time before; 0: no limit.
std::chrono::microseconds spendAtMost(std::chrono::microseconds time);

} // namespace confined
