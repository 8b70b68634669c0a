#include "account_privacy.h"

namespace account_privacy {

static bool isNamed(const AccountPrefs &account, const QString &key, std::optional<qint64> chatId)
{
    const auto ids = account.getStringList(key);
    return ids ? chatId && ids->contains(QString::number(*chatId)) : account.getKeys().contains(key);
}

bool hasPin(const AccountPrefs &account)
{
    const auto key = QStringLiteral("pin_enabled");
    return account.getBool(key).value_or(account.getKeys().contains(key));
}

bool isKept(const AccountPrefs &account, std::optional<qint64> chatId)
{
    return isNamed(account, QStringLiteral("locked_chat_ids"), chatId) || isNamed(account, QStringLiteral("hidden_chat_ids"), chatId);
}

} // namespace account_privacy
