#pragma once

#include "models/games/erudit_tile.h"

#include <QVariantMap>

inline QVariantMap tileInQml(const EruditTile &tile)
{
    return {{"row", tile.r}, {"column", tile.c}, {"letter", tile.letter}, {"value", tile.value()}, {"isBlank", tile.blank}};
}

inline QVariantList tilesInQml(const EruditTiles &tiles)
{
    QVariantList list;
    for (const EruditTile &tile : tiles)
        list.append(tileInQml(tile));
    return list;
}
