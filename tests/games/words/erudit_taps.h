#pragma once

#include "games/words/erudit_rack.h"

// The index of a letter for this tile that still stands on the rack.
inline int letterFor(const EruditHand &hand, const EruditTile &tile)
{
    int index = 0;
    while (hand.laid(index) || hand.rack().at(index) != (tile.blank ? "*" : tile.letter))
        ++index;
    return index;
}

inline void layByTaps(EruditRack &rack, const EruditTiles &tiles)
{
    for (const EruditTile &tile : tiles) {
        rack.tapLetter(letterFor(rack.hand(), tile));
        rack.tapCell(tile.r, tile.c);
        if (tile.blank)
            rack.chooseBlank(tile.letter);
    }
}
