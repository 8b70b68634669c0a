/*
 * Reads the fields that answers about games share, with an absent value or a default where one is
 * missing.
 */
#include "game_answer.h"

#include "utils/json.h"

namespace gameAnswer {

std::optional<qint64> number(const QJsonValue &value)
{
    return value.isDouble() ? json::looseInt(value) : std::nullopt;
}

QJsonObject game(const QJsonObject &answer)
{
    return json::unwrapped(answer, {"game"}).toObject();
}

std::optional<qint64> createdId(const QJsonObject &answer)
{
    // The id at the top wins; {"game": {"id": 7}} gives 7 only if the top has no number.
    const auto id = number(answer["id"]);
    return id ? id : number(answer["game"]["id"]);
}

QString type(const QJsonObject &game)
{
    return game["type"].toString(seaBattle);
}

bool isOver(const QString &status)
{
    return status == u"finished" || status == u"cancelled";
}

} // namespace gameAnswer
