#pragma once

#include "erudit_rules.h"
#include "models/games/word_list.h"

#include <map>

struct EruditHint
{
    QString word;
    int score = 0;
    EruditTiles tiles;                          // what has to be laid, in the word's order
};

// Finds the best place for words that are laid from one rack on one board.
class WordPlacer
{
public:
    WordPlacer(const EruditBoard &board, const QStringList &rack, const WordList &words);

    // Of equal places the first: across before down, then from the top, then from the left.
    std::optional<EruditHint> bestPlace(const QString &word);

private:
    // A stretch of cells that a word of its length may fill.
    struct Slot
    {
        EruditCell start;
        bool isAcross;
        std::u16string letters;                 // 0 where the cell is free
        int taken = 0;

        EruditCell cell(int i) const { return isAcross ? EruditCell{start.r, start.c + i} : EruditCell{start.r + i, start.c}; }
    };

    const std::vector<Slot> &slotsOf(int length);
    std::optional<Slot> slotAt(EruditCell start, bool isAcross, int length) const;
    int lackingFor(const QString &word) const;  // so many of its letters must come from the board
    EruditTiles tilesFor(const QString &word, const Slot &slot) const;

    const EruditBoard &m_board;
    const WordList &m_words;
    std::u16string m_rack;                      // without its blanks
    int m_blanks = 0;
    std::map<int, std::vector<Slot>> m_slots;   // by length
};

// The twenty best moves with words of two to eight letters, one for each word, the best first. It goes through the whole
// list: not for the program's thread.
QList<EruditHint> findBestMoves(const EruditTiles &board, int size, const WordList &words, const QStringList &rack);
