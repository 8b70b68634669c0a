#pragma once

#include "erudit_dict_fix.h"
#include "models/games/word_list.h"

// What the rules and the list of words say of the tiles that are laid.
struct EruditVerdict
{
    EruditPlacementCheck check;
    std::optional<bool> dictOk;                 // absent while a rule is broken, or the list isn't loaded
    QString foundWord;                          // the first known one: one is enough
    int score = 0;                              // of the known words; without any, of all
    EruditDictFix fix;

    static EruditVerdict of(const EruditBoard &board, const EruditTiles &pending, const QStringList &rack,
                            const std::optional<WordList> &words);

    bool isBad() const { return !check.ok || dictOk == false; }
    QList<EruditTiles> missingWords() const { return dictOk == false ? check.words : QList<EruditTiles>(); }
    QStringList formedWords() const;
    EruditTiles shownWord() const;              // the known one, else the first
};
