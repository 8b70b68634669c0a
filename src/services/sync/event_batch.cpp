#include "event_batch.h"

#include "utils/clock.h"
#include "utils/json.h"

#include <SQLiteCpp/Savepoint.h>
#include <sqlite3.h>

using namespace Qt::Literals::StringLiterals;

EventBatch::Outcome EventBatch::apply(const QList<LoggedEvent> &events)
{
    if (!events.isEmpty()) {
        for (DbChatEvent &row : ChatEventsRepository::changesAppliedBefore(m_db, events.first().row.id)) {
            const LoggedEvent change = LoggedEvent::read(std::move(row));
            if (const auto messageId = change.payload ? change.messageId() : std::nullopt)
                m_changesBefore[*messageId] << change;
        }
    }
    for (const LoggedEvent &event : events) {
        if (*m_known.isStopped)
            break;
        const auto changes = m_outcome.changes.size();
        try {
            SQLite::Savepoint savepoint(m_db, "event");     // a failing event leaves nothing behind
            applyOne(event);
            applyAgain(event);
            savepoint.release();
            m_outcome.appliedByType.add(event.row.type);
        } catch (const std::exception &error) {
            if (sqlite3_get_autocommit(m_db.getHandle()))   // the whole transaction is gone: a full disk, say
                throw;
            m_outcome.changes.resize(changes);
            m_outcome.errors << u"applier: failed event id=%1 type=%2: %3"_s
                                    .arg(event.row.id).arg(event.row.type, QString::fromUtf8(error.what()));
        }
        m_outcome.appliedIds << event.row.id;
    }
    ChatEventsRepository::markApplied(m_db, m_outcome.appliedIds, Clock::current().now());
    ChatEventsRepository::markPending(m_db, m_outcome.overruled);
    m_outcome.clearCutoffs = m_known.clearCutoffs;
    return m_outcome;
}

// Events may come out of order, over the socket and with what was missed: the latest change to a message counts.
void EventBatch::applyAgain(const LoggedEvent &late)
{
    const auto messageId = late.messageId();
    if (!messageId)
        return;
    const QList<LoggedEvent> changes = m_changesBefore.value(*messageId);
    for (const LoggedEvent &change : changes) {
        if (change.row.id > late.row.id)
            applyOne(change);
    }
}

void EventBatch::applyOne(const LoggedEvent &event)
{
    static const QSet<QString> withoutEffect{
        u"message_read"_s, u"message_pinned"_s, u"chat_member_added"_s, u"chat_member_removed"_s,
        u"chat_member_left"_s, u"chat_renamed"_s, u"chat_avatar_changed"_s, u"chat_settings_changed"_s};
    static const QSet<QString> locationTypes{
        u"location_started"_s, u"location_updated"_s, u"location_stopped"_s, u"location_destination"_s,
        u"location_checkpoint"_s};

    if (!event.payload)
        throw JsonError(u"the payload is no object"_s);
    const QString &type = event.row.type;
    if (type == "message_created"_L1)
        applyMessageCreated(event);
    else if (type == "message_edited"_L1)
        applyMessageEdited(event);
    else if (type == "message_deleted"_L1 || type == "message_deleted_for_me"_L1)
        applyMessageDeleted(event);
    else if (type == "message_reacted"_L1)
        applyMessageReacted(event);
    else if (locationTypes.contains(type))
        applyLocation(event, type.mid(9));
    else if (type == "chat_cleared_for_me"_L1 || type == "chat_cleared_for_all"_L1)
        applyChatCleared(event, type == "chat_cleared_for_all"_L1);
    else if (!withoutEffect.contains(type))
        m_outcome.errors << u"applier: unknown event type \"%1\" id=%2 payload_keys=[%3]"_s
                                .arg(type).arg(event.row.id).arg(event.payload->keys().join(", "_L1));
}
