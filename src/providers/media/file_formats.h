#pragma once

#include "platform/preferences.h"

// A format is what follows the last dot of a file's name.
namespace file_formats {

bool isBlocked(const QString &format);      // made to be started, not read: never opened
bool isBlockedFile(const QString &path);    // the same, by its beginning where the system doesn't know the format

// Those that the user lets open without a question, on this machine and for all accounts.
bool isTrusted(const Preferences &preferences, const QString &format);
void trust(Preferences &preferences, const QString &format);

} // namespace file_formats
