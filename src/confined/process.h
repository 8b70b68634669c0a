#pragma once

#include <chrono>

#include <sys/resource.h>

// What a small program does with itself before it reads anything of a stranger's.
namespace confined {

void begin(const char *name);                       // first of all; only the first three handles stay open
void endWithSocket(int socket);                     // whatever it is doing when the other end is closed
void limitMemory(rlim_t most, rlim_t mostEver = RLIM_INFINITY);     // of its own; what is shared doesn't count
void letNoFileGrow();                               // those that lie in memory don't count, either

// The kernel ends the process when it computes for longer. Answers what was left of the time before; 0: no limit.
std::chrono::microseconds spendAtMost(std::chrono::microseconds time);

} // namespace confined
