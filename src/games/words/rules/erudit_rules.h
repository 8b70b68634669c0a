#pragma once

#include "models/games/erudit_tile.h"

#include <QRect>

#include <optional>

class WordList;

constexpr int eruditRackSize = 7;

// Letter twice and three times, word twice and three times, and the centre, which doubles the word.
enum class EruditPremium { none, dl, tl, dw, tw, star };

EruditPremium premiumAt(int row, int column, int size);

struct EruditPlacementCheck
{
    bool ok = false;
    QString error;                              // the first rule that is broken
    QList<EruditTiles> words;                   // each in reading order, with the tiles that were there before
    QList<int> wordScores;
    int bonus = 0;
    int total = 0;
};

// The tiles on a board, found by their cell. Made once, it checks any number of placements.
class EruditBoard
{
public:
    EruditBoard(const EruditTiles &tiles, int size);

    int size() const { return m_size; }
    bool isEmpty() const { return m_tiles.isEmpty(); }
    EruditCell centre() const { return {m_size / 2, m_size / 2}; }
    bool contains(EruditCell cell) const { return cell.r >= 0 && cell.c >= 0 && cell.r < m_size && cell.c < m_size; }
    const EruditTile *at(EruditCell cell) const;            // null for a free cell, and beyond the edge

    EruditPlacementCheck check(const EruditTiles &placed) const;

private:
    const EruditTile *at(EruditCell cell, const EruditTiles &placed) const;
    QString brokenRule(const EruditTiles &placed) const;
    bool hasGap(const EruditTiles &placed) const;
    bool touches(EruditCell cell) const;
    EruditTiles runThrough(EruditCell cell, bool isAcross, const EruditTiles &placed) const;
    int scoreOf(const EruditTiles &word) const;

    EruditTiles m_tiles;
    int m_size;
    std::vector<int> m_indices;                 // into the tiles, row by row; -1 is free
};

EruditPlacementCheck checkPlacement(const EruditTiles &board, const EruditTiles &placed, int size);

// What a placement brings when only known words score; nothing when it has none.
struct EruditPlayable
{
    int score = 0;
    QString word;                               // the first known one
};
std::optional<EruditPlayable> playable(const EruditPlacementCheck &check, const WordList &words);

bool isInOneRow(const EruditTiles &tiles);
bool isInOneColumn(const EruditTiles &tiles);
QRect cellsAround(const EruditTiles &tiles);    // x counts columns, y rows
