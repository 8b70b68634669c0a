#pragma once

// From now on this process, and every thread that it starts, can only compute, and talk to the program that started it: it
// opens no file and no connection, starts nothing, and touches no other process. False where the system can't see to that.
bool confine();
