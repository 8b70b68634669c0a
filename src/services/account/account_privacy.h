#pragma once

#include "account_prefs.h"

// What an account that is not the active one keeps from whoever sits at the machine, by its own preferences. What can't
// be read is kept.
namespace account_privacy {

bool hasPin(const AccountPrefs &account);
bool isKept(const AccountPrefs &account, std::optional<qint64> chatId);         // the chat is locked or hidden

} // namespace account_privacy
