#include "erudit_solver.h"

namespace {
constexpr int shortestWord = 2;
constexpr int longestWord = 8;
constexpr int mostHints = 20;

char16_t codeOf(const QString &letter)
{
    return letter.size() == 1 && !letter[0].isNull() ? letter[0].unicode() : char16_t(QChar::ReplacementCharacter);
}

bool take(std::u16string &rack, QChar letter)
{
    const size_t place = rack.find(letter.unicode());
    if (place != rack.npos)
        rack[place] = 0;
    return place != rack.npos;
}
}

WordPlacer::WordPlacer(const EruditBoard &board, const QStringList &rack, const WordList &words) : m_board(board), m_words(words)
{
    for (const QString &letter : rack) {
        if (letter == EruditTile::blankOnRack)
            ++m_blanks;
        else
            m_rack += codeOf(letter.toUpper());
    }
}

std::optional<EruditHint> WordPlacer::bestPlace(const QString &word)
{
    const int length = int(word.size());
    const int lacking = lackingFor(word);
    const auto *letters = reinterpret_cast<const char16_t *>(word.constData());
    std::optional<EruditHint> best;
    for (const Slot &slot : slotsOf(length)) {
        if (slot.taken < lacking)
            continue;
        const char16_t *there = slot.letters.data();
        int fitting = 0;
        while (fitting < length && (there[fitting] == 0 || there[fitting] == letters[fitting]))
            ++fitting;
        if (fitting < length)
            continue;
        const EruditTiles tiles = tilesFor(word, slot);
        const auto move = tiles.isEmpty() ? std::nullopt : playable(m_board.check(tiles), m_words);
        if (move && (!best || move->score > best->score))
            best = {word, move->score, tiles};
    }
    return best;
}

const std::vector<WordPlacer::Slot> &WordPlacer::slotsOf(int length)
{
    const auto [found, isNew] = m_slots.try_emplace(length);
    if (!isNew)
        return found->second;
    const int size = m_board.size();
    for (const bool isAcross : {true, false}) {
        for (int cell = 0; cell < size * size; ++cell) {
            if (const auto slot = slotAt({cell / size, cell % size}, isAcross, length))
                found->second.push_back(*slot);
        }
    }
    return found->second;
}

// None where no word could be played, whatever its letters.
std::optional<WordPlacer::Slot> WordPlacer::slotAt(EruditCell start, bool isAcross, int length) const
{
    Slot slot{start, isAcross};
    if (!m_board.contains(slot.cell(length - 1)) || m_board.at(slot.cell(-1)) || m_board.at(slot.cell(length)))
        return std::nullopt;
    bool hasCentre = false;
    for (int i = 0; i < length; ++i) {
        const EruditTile *tile = m_board.at(slot.cell(i));
        slot.letters += tile ? codeOf(tile->letter) : u'\0';
        slot.taken += tile != nullptr;
        hasCentre |= slot.cell(i) == m_board.centre();
    }
    const bool isJoined = m_board.isEmpty() ? hasCentre : slot.taken > 0;
    return isJoined && slot.taken < length ? std::optional(slot) : std::nullopt;
}

int WordPlacer::lackingFor(const QString &word) const
{
    std::u16string rack = m_rack;
    int lacking = -m_blanks;
    for (const QChar letter : word)
        lacking += !take(rack, letter);
    return lacking;
}

// None when the rack can't give them.
EruditTiles WordPlacer::tilesFor(const QString &word, const Slot &slot) const
{
    std::u16string rack = m_rack;
    int blanks = m_blanks;
    EruditTiles tiles;
    for (int i = 0; i < word.size(); ++i) {
        if (slot.letters[size_t(i)] != 0)
            continue;
        const bool isBlank = !take(rack, word[i]);
        if (isBlank && blanks-- == 0)
            return {};
        tiles.append({slot.cell(i).r, slot.cell(i).c, word[i], isBlank});
    }
    return tiles;
}

QList<EruditHint> findBestMoves(const EruditTiles &board, int size, const WordList &words, const QStringList &rack)
{
    const EruditBoard indexed(board, size);
    WordPlacer placer(indexed, rack, words);
    QList<EruditHint> hints;
    for (const QString &word : words.words()) {
        if (word.size() < shortestWord || word.size() > longestWord)
            continue;
        if (const auto hint = placer.bestPlace(word))
            hints.append(*hint);
    }
    std::ranges::stable_sort(hints, std::greater(), &EruditHint::score);
    return hints.mid(0, mostHints);
}
