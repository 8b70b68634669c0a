#pragma once

#include "platform/preferences.h"

// By what follows the last dot of a file's name.
namespace file_formats {

bool isBlocked(const QString &format);      // made to be started, not read: never opened

// Those that the user lets open without a question, on this machine and for all accounts.
bool isTrusted(const Preferences &preferences, const QString &format);
void trust(Preferences &preferences, const QString &format);

} // namespace file_formats
