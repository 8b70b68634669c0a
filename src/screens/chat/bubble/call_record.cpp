#include "call_record.h"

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
    const QString call = isVideo ? u"видеозвонок"_s : u"звонок"_s;
    switch (outcome) {
    case CallRecord::Missed:
        return u"Пропущенный "_s + call;
    case CallRecord::Declined:
        return u"Отклонён"_s;
    case CallRecord::Unanswered:
        return u"Без ответа"_s;
    case CallRecord::Completed:
        break;
    }
    return (isOutgoing ? u"Исходящий "_s : u"Входящий "_s) + call;
}

QString lengthOf(qint64 seconds)
{
    if (seconds < 60)
        return QString::number(seconds) + u'с';
    return u"%1м %2с"_s.arg(seconds / 60).arg(seconds % 60, 2, 10, QChar(u'0'));
}

} // namespace

bool CallRecord::isIn(const Message &message)
{
    const QJsonObject meta = message.meta.value_or(QJsonObject());
    return message.type == "call"_L1 || meta["kind"_L1] == "call"_L1 || (meta.contains("call_type"_L1) && meta.contains("call_status"_L1));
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
