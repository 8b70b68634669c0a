#pragma once

#include "services/account/account_prefs.h"

// Lists of chats in an account's preferences.
namespace stored_chat_ids {

QList<qint64> read(const AccountPrefs &preferences, const QString &key);
void write(AccountPrefs preferences, const QString &key, const QList<qint64> &ids);

} // namespace stored_chat_ids
