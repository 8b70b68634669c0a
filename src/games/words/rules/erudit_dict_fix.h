#pragma once

#include "erudit_rules.h"

// A way to play nearly what was laid, when that makes no known word.
struct EruditDictFix
{
    QString text;
    QList<EruditCell> cells;                    // where it would play,
    std::optional<EruditCell> removed;          // or the tile without which it would
};

std::optional<EruditDictFix> computeEruditDictFix(const EruditBoard &board, const EruditTiles &pending, const QStringList &rack,
                                                  const WordList &words);
