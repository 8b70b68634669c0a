#pragma once

#include <QJsonObject>

#include <optional>

// What the answers about games have in common, whatever the game.
namespace gameAnswer {

inline constexpr QLatin1String seaBattle("sea_battle");
inline constexpr QLatin1String erudit("erudit");

std::optional<qint64> number(const QJsonValue &value);          // any number, cut to whole; no text
QJsonObject game(const QJsonObject &answer);                    // it comes bare, or under "game"
std::optional<qint64> createdId(const QJsonObject &answer);
QString type(const QJsonObject &game);                          // a sea battle unless it says otherwise
bool isOver(const QString &status);

} // namespace gameAnswer
