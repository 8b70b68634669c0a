#include "erudit_tile.h"

#include "utils/json.h"

int EruditTile::valueOf(QStringView letter)
{
    static constexpr int values[] = {1, 3, 1, 3, 2, 1,  5, 5, 1, 4, 2,  2,  2, 1, 1, 2,
                                     1, 1, 1, 2, 10, 5, 5, 5, 8, 10, 10, 4, 3, 8, 8, 3};
    static_assert(std::size(values) == alphabet.size());
    if (letter.size() != 1)
        return 0;
    const int place = letter[0].unicode() - alphabet[0].unicode();
    if (place >= 0 && place < alphabet.size())
        return values[place];
    return letter == blankOnRack ? 1 : 0;
}

EruditTile EruditTile::fromJson(const QJsonObject &json)
{
    json::intAt(json, "by");                    // not kept, but of no other type
    const qint64 row = json::requiredStrictInt(json, "r"), column = json::requiredStrictInt(json, "c");
    const QString letter = json::requiredText(json, "letter").toUpper();
    if (std::min(row, column) < 0 || std::max(row, column) >= largestBoard || letter.size() > longestLetter)
        throw JsonError(QStringLiteral("No board has the tile \"%1\" at %2, %3").arg(letter.left(longestLetter)).arg(row).arg(column));
    return {int(row), int(column), letter, json::isTrue(json.value("blank"))};
}

QJsonObject EruditTile::toJson() const
{
    QJsonObject json{{"r", r}, {"c", c}, {"letter", letter}};
    if (blank)
        json.insert("blank", true);
    return json;
}

QString lettersOf(const EruditTiles &tiles)
{
    QString letters;
    for (const EruditTile &tile : tiles)
        letters += tile.letter;
    return letters;
}
