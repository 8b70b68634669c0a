#pragma once

#include <QCoroTask>

// What lets a program that is opened from here come to the front on Wayland: the one that is started finds it in its
// environment. Empty where nobody needs it, or the desktop doesn't give it in time.
QCoro::Task<QString> activationToken();
