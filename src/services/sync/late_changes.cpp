#include "late_changes.h"

#include "models/message.h"
#include "services/transport/api_service.h"
#include "services/transport/call_answers.h"
#include "utils/clock.h"

using namespace Qt::Literals::StringLiterals;

namespace late_changes {

static constexpr qint64 soonEnough = 60;        // in seconds

// A time that lies ahead says that the clock was set back: then nobody knows how long it was.
static bool isLate(const DbOutboxData &row)
{
    return std::abs(row.createdAt.secsTo(Clock::current().now())) > soonEnough;
}

static QCoro::Task<QString> objectionToEdit(DbOutboxData row, ApiService &api, OutboxRepository &outbox)
{
    const qint64 messageId = row.targetMessageId.value_or(0);
    const QString path = u"/chats/%1/messages?limit=1&before_id=%2"_s.arg(row.chatId.value_or(0)).arg(messageId + 1);
    const QList<QString> own = co_await outbox.editsUpTo(row.id, messageId);
    const QList<Message> page = co_await recordsOf<Message>(api.get(path));
    const bool isThere = !page.isEmpty() && page.first().id == messageId;
    if (!isThere || !page.first().editedAt || *page.first().editedAt <= row.createdAt || own.contains(page.first().text))
        co_return QString();
    co_return u"edited elsewhere since"_s;
}

QCoro::Task<QString> objection(DbOutboxData row, ApiService &api, OutboxRepository &outbox)
{
    if (row.opType == "clear_chat"_L1 && isLate(row))
        co_return u"too late: it would take away what was written since"_s;
    if (row.opType == "edit_message"_L1 && isLate(row))
        co_return co_await objectionToEdit(row, api, outbox);
    co_return QString();
}

} // namespace late_changes
