#pragma once

#include <QJsonObject>

struct EruditCell
{
    int r = 0;                                  // the row, from the top
    int c = 0;                                  // the column, from the left

    bool operator==(const EruditCell &) const = default;
};

// A letter on the board of the word game.
struct EruditTile
{
    static constexpr QStringView alphabet = u"АБВГДЕЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯ";
    static constexpr QStringView blankOnRack = u"*";
    static constexpr int largestBoard = 32;     // far beyond any game
    static constexpr int longestLetter = 2;     // with a mark of its own, as some write "Й"

    int r = 0;
    int c = 0;
    QString letter;                             // a capital; of a blank the one that was chosen for it
    bool blank = false;

    EruditCell cell() const { return {r, c}; }
    int value() const { return blank ? 1 : valueOf(letter); }
    static int valueOf(QStringView letter);     // 0 for what the game has no tile of

    static EruditTile fromJson(const QJsonObject &json);        // throws JsonError
    QJsonObject toJson() const;
    bool operator==(const EruditTile &) const = default;
};

using EruditTiles = QList<EruditTile>;

QString lettersOf(const EruditTiles &tiles);
