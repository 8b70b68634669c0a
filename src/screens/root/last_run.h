#pragma once

#include "platform/folders.h"
#include "platform/single_instance.h"

// Waits for the run before, which is still saving, in a window that says so. Early: the user has closed that.
SingleInstance::Start waitForLastRun(SingleInstance &instance, const Folders &folders);
