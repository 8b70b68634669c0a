#pragma once

#include "models/games/erudit_tile.h"

// Tiles as tests write them: a small letter is a blank, a point leaves its cell out.
inline EruditTiles tilesFrom(int row, int column, bool isAcross, const QString &letters)
{
    EruditTiles tiles;
    for (int i = 0; i < letters.size(); ++i) {
        if (letters[i] != u'.')
            tiles.append({row + (isAcross ? 0 : i), column + (isAcross ? i : 0), letters[i].toUpper(), letters[i].isLower()});
    }
    return tiles;
}

inline EruditTiles across(int row, int column, const QString &letters) { return tilesFrom(row, column, true, letters); }
inline EruditTiles down(int row, int column, const QString &letters) { return tilesFrom(row, column, false, letters); }
inline QStringList rackOf(const QString &letters) { return letters.split(QString(), Qt::SkipEmptyParts); }
