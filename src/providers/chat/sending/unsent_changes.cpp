#include "unsent_changes.h"

#include "database/database_service.h"
#include "providers/chat/chat_parts.h"
#include "utils/debug_log_service.h"

using namespace Qt::Literals::StringLiterals;

namespace unsent_changes {

static void logFailure(const std::exception &error)
{
    DebugLogService::chat("changes of unsent messages: "_L1 + QString::fromUtf8(error.what()));
}

QCoro::Task<> keep(ChatParts &parts, UnsentChange change)
{
    try {
        co_await UnsentChangesRepository(parts.services.database.database()).put(change);
    } catch (const std::exception &error) {
        logFailure(error);
    }
}

QCoro::Task<> forget(ChatParts &parts, qint64 temporaryId)
{
    try {
        co_await UnsentChangesRepository(parts.services.database.database()).remove(temporaryId);
    } catch (const std::exception &error) {
        logFailure(error);
    }
}

QCoro::Task<QList<UnsentChange>> recall(ChatParts &parts)
{
    try {
        co_return co_await UnsentChangesRepository(parts.services.database.database()).all();
    } catch (const std::exception &error) {
        logFailure(error);
    }
    co_return QList<UnsentChange>();
}

} // namespace unsent_changes
