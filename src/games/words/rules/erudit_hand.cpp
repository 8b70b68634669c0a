/*
 * Tracks by rack index which letters lie on the board, which one is picked and which are marked
 * for exchange. The laid tiles and their indices are parallel lists, so whatever adds to or
 * removes from one must do the same to the other. follow() brings all this in line with a new rack
 * and board; the other methods carry out what the user does in between.
 */
#include "erudit_hand.h"

#include <QRandomGenerator>

#include <numeric>

bool EruditHand::follow(const QStringList &rack, const EruditBoard &board)
{
    const qsizetype laidBefore = m_pending.size();
    // Indices into the old rack mean nothing in a different one, so everything laid is dropped.
    if (std::exchange(m_rack, rack) != rack) {
        takeAllBack();
        endExchange();                          // it was taken, though its answer was lost
    }
    // A rack of the same size keeps the user's arrangement of places, even when its letters are
    // new.
    if (m_order.size() != rack.size()) {
        m_order.resize(rack.size());
        std::iota(m_order.begin(), m_order.end(), 0);
    }
    // Backwards, because takeBack() removes the entry and shifts those after it.
    for (qsizetype i = m_pending.size() - 1; i >= 0; --i) {
        if (board.at(m_pending[i].cell()))
            takeBack(m_pendingIndices[i]);
    }
    return m_pending.size() != laidBefore;
}

const EruditTile *EruditHand::laid(int index) const
{
    // The pointer leads into the list of laid tiles, so it holds only until that list changes.
    const qsizetype place = m_pendingIndices.indexOf(index);
    return place < 0 ? nullptr : &m_pending[place];
}

std::optional<int> EruditHand::laidAt(EruditCell cell) const
{
    const auto found = std::ranges::find(m_pending, cell, &EruditTile::cell);
    return found == m_pending.end() ? std::nullopt : std::optional(m_pendingIndices[found - m_pending.begin()]);
}

void EruditHand::lay(int index, EruditCell cell, const QString &letter)
{
    m_pending.append({cell.r, cell.c, letter, isBlank(index)});
    m_pendingIndices.append(index);
    m_selected.reset();
}

bool EruditHand::layAll(const EruditTiles &tiles)
{
    // Used letters are blanked in a copy, which keeps the indices right and gives equal letters
    // different ones: О and О from О, Т, О get 0 and 2. The hand itself changes only once every
    // tile has found its letter.
    QStringList left = m_rack;
    QList<int> indices;
    for (const EruditTile &tile : tiles) {
        const qsizetype index = left.indexOf(tile.blank ? EruditTile::blankOnRack : QStringView(tile.letter));
        if (index < 0)
            return false;
        left[index].clear();
        indices.append(int(index));
    }
    endExchange();
    m_selected.reset();
    m_pending = tiles;
    m_pendingIndices = indices;
    return true;
}

void EruditHand::move(int index, EruditCell cell)
{
    // The index must be laid already, here and in takeBack(): the place found is used unchecked.
    EruditTile &tile = m_pending[m_pendingIndices.indexOf(index)];
    tile.r = cell.r;
    tile.c = cell.c;
}

void EruditHand::takeBack(int index)
{
    const qsizetype place = m_pendingIndices.indexOf(index);
    m_pending.removeAt(place);
    m_pendingIndices.removeAt(place);
}

void EruditHand::takeAllBack()
{
    m_pending.clear();
    m_pendingIndices.clear();
    m_selected.reset();
}

QStringList EruditHand::standing() const
{
    QStringList letters;
    for (int index = 0; index < m_rack.size(); ++index) {
        if (!laid(index))
            letters.append(m_rack[index]);
    }
    return letters;
}

void EruditHand::tap(int index)
{
    if (!has(index) || laid(index))
        return;
    if (!m_isExchanging)
        m_selected = m_selected == index ? std::nullopt : std::optional(index);
    else if (!m_chosen.removeOne(index))
        m_chosen.append(index);
}

void EruditHand::beginExchange()
{
    takeAllBack();
    m_isExchanging = true;
}

void EruditHand::endExchange()
{
    m_isExchanging = false;
    m_chosen.clear();
}

QStringList EruditHand::chosenLetters() const
{
    QStringList letters;
    for (const int index : m_chosen)
        letters.append(m_rack[index]);
    return letters;
}

void EruditHand::reorder(int index, int position)
{
    if (has(index))
        m_order.move(positionOf(index), std::clamp(position, 0, int(m_order.size()) - 1));
}

bool EruditHand::shuffle(QRandomGenerator &chance)
{
    if (m_rack.size() < 2)
        return false;
    const QList<int> before = m_order;
    // A shuffle may return the same order, with two letters half the time, hence the repeats.
    for (int tries = 0; tries < 11 && m_order == before; ++tries)
        std::shuffle(m_order.begin(), m_order.end(), chance);
    m_wobble.resize(m_rack.size());
    // From -0.12 up to 0.12.
    std::ranges::generate(m_wobble, [&] { return (chance.generateDouble() - 0.5) * 0.24; });
    return true;
}
