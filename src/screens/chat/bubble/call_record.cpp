#include "call_record.h"

#include "texts/interface_text.h"
#include "utils/json.h"

using namespace Qt::StringLiterals;

namespace {

int outcomeOf(const QString &status)
{
    if (status == "missed"_L1)
        return CallRecord::Missed;
    if (status == "declined"_L1)
        return CallRecord::Declined;
    const bool isUnanswered = status == "unanswered"_L1 || status == "cancelled"_L1 || status == "busy"_L1;
    return isUnanswered ? CallRecord::Unanswered : CallRecord::Completed;
}

QString titleOf(int outcome, bool isVideo, bool isOutgoing)
{
    switch (outcome) {
    case CallRecord::Missed:
        return isVideo ? fixedText<"missedVideoCall">() : fixedText<"missedCall">();
    case CallRecord::Declined:
        return fixedText<"declinedCall">();
    case CallRecord::Unanswered:
        return fixedText<"unansweredCall">();
    case CallRecord::Completed:
        break;
    }
    if (isOutgoing)
        return isVideo ? fixedText<"outgoingVideoCall">() : fixedText<"outgoingCall">();
    return isVideo ? fixedText<"incomingVideoCallRecord">() : fixedText<"incomingCall">();
}

QString lengthOf(qint64 seconds)
{
    if (seconds < 60)
        return fixedText<"callSeconds">().arg(seconds);
    return fixedText<"callMinutes">().arg(seconds / 60).arg(seconds % 60, 2, 10, QChar(u'0'));
}

} // namespace

bool CallRecord::isIn(const Message &message)
{
    return message.type == "call"_L1;                       // authors may write the rest of a record themselves
}

CallRecord CallRecord::of(const Message &message, std::optional<qint64> myUserId)
{
    const QJsonObject meta = message.meta.value_or(QJsonObject());
    CallRecord record;
    record.isVideo = meta["call_type"_L1] == "video"_L1;
    record.outcome = outcomeOf(meta["call_status"_L1].toString());
    record.text = titleOf(record.outcome, record.isVideo, myUserId && json::looseInt(meta["call_initiator_id"_L1]) == myUserId);
    const qint64 seconds = json::looseInt(meta["call_duration"_L1]).value_or(0);
    if (seconds >= 1)
        record.text += u" · "_s + lengthOf(seconds);
    return record;
}
