#include "erudit_verdict.h"

EruditVerdict EruditVerdict::of(const EruditBoard &board, const EruditTiles &pending, const QStringList &rack,
                                const std::optional<WordList> &words)
{
    EruditVerdict verdict{board.check(pending)};
    verdict.score = verdict.check.total;
    if (!verdict.check.ok || !words)
        return verdict;
    const auto known = playable(verdict.check, *words);
    verdict.dictOk = known.has_value();
    if (known) {
        verdict.foundWord = known->word;
        verdict.score = known->score;
    } else {
        verdict.fix = computeEruditDictFix(board, pending, rack, *words).value_or(EruditDictFix());
    }
    return verdict;
}

EruditTiles EruditVerdict::shownWord() const
{
    const auto known = std::ranges::find(check.words, foundWord, lettersOf);
    return known == check.words.end() ? check.words.value(0) : *known;
}

QStringList EruditVerdict::formedWords() const
{
    QStringList words;
    std::ranges::transform(check.words, std::back_inserter(words), lettersOf);
    return words;
}
