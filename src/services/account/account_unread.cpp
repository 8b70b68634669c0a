#include "account_unread.h"

#include "account_prefs.h"
#include "services/transport/api_service.h"
#include "utils/debug_log_service.h"
#include "utils/json.h"

using namespace Qt::Literals::StringLiterals;

// The service's own count is quicker, but knows nothing of the chats that are hidden on this machine.
QCoro::Task<std::optional<int>> AccountUnread::fetch(AccountEntry account)
{
    const AccountScope scope = account.scope();
    try {
        const QStringList hidden = AccountPrefs(m_preferences, scope).getStringList(u"hidden_chat_ids"_s).value_or(QStringList());
        if (hidden.isEmpty()) {
            if (const auto count = co_await fetchCount(scope))
                co_return std::optional(*count);
        }
        const int count = co_await countInChats(scope, hidden);
        co_return std::optional(count);
    } catch (const std::exception &failure) {
        DebugLogService::api(u"unread of slot %1 unknown: "_s.arg(scope.slot()) + failure.what());
    }
    co_return std::nullopt;
}

// None where the service has no such count.
QCoro::Task<std::optional<int>> AccountUnread::fetchCount(AccountScope scope)
{
    QJsonValue count;
    try {
        count = (co_await m_api.getForAccount(scope, u"/chats/unread-count"_s))["unread"_L1];
    } catch (const ApiException &refusal) {
        if (refusal.status != 404)
            throw;
    }
    if (!count.isDouble())
        co_return std::nullopt;
    co_return std::optional(int(std::clamp(count.toDouble(), 0.0, double(std::numeric_limits<int>::max()))));
}

QCoro::Task<int> AccountUnread::countInChats(AccountScope scope, QStringList hiddenChatIds)
{
    const QJsonValue chats = co_await m_api.getForAccount(scope, u"/chats"_s);
    qint64 count = 0;
    for (const QJsonValue &chat : chats.toArray()) {
        const bool isQuiet = chat["type"_L1] == "channel"_L1 || json::isTrue(chat["is_muted"_L1]);
        if (!isQuiet && !hiddenChatIds.contains(QString::number(json::looseInt(chat["id"_L1]).value_or(0))))
            count += std::max<qint64>(0, json::strictInt(chat["unread_count"_L1]).value_or(0));
    }
    co_return int(std::min<qint64>(count, std::numeric_limits<int>::max()));
}
