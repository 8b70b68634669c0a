#pragma once

#include <functional>

// Runs the application until it is told to end, and answers its code. From then on the process has two seconds to tidy up:
// after that it ends whatever its threads are doing, but for what is being written (see Writing).
// Where it can't run on, as its display is gone, `onBreak` is called instead, from any thread.
int runToTheEnd(std::function<void()> onBreak);
