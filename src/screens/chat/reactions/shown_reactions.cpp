/*
 * Brings the rows in line with a new set of chips by single removals, inserts, moves and changes,
 * so that a view can follow each of them. setReactions drops the rows whose emoji is gone and then
 * has put() settle the rest from the top down.
 */
#include "shown_reactions.h"

void ShownReactions::setReactions(const ReactionChips &reactions)
{
    if (reactions == m_reactions)
        return;
    const bool wasPresent = isPresent();
    m_reactions = reactions;
    if (isPresent()) {
        const auto stays = [&](const Row &row) {
            return std::any_of(reactions.list.begin(), reactions.list.end(), [&](const ReactionChip &chip) { return chip.emoji == row.chip.emoji; });
        };
        // From the end, so that a removal doesn't shift the rows still to be looked at.
        for (int row = int(m_rows.size()) - 1; row >= 0; --row) {
            if (stays(m_rows[row]))
                continue;
            beginRemoveRows({}, row, row);
            m_rows.removeAt(row);
            endRemoveRows();
        }
        for (int row = 0; row < reactions.list.size(); ++row)
            put(row, reactions.list[row], wasPresent);
    }
    emit reactionsChanged();
}

void ShownReactions::put(int row, const ReactionChip &chip, bool isNew)
{
    // The rows above are settled already. With rows A B C and chips C A B, C moves from 2 to 0,
    // and A and B are then in place.
    int old = row;
    while (old < m_rows.size() && m_rows[old].chip.emoji != chip.emoji)
        ++old;
    if (old == m_rows.size()) {
        beginInsertRows({}, row, row);
        m_rows.insert(row, {chip, isNew});
        endInsertRows();
        return;
    }
    if (old != row) {
        beginMoveRows({}, old, old, {}, row);
        m_rows.move(old, row);
        endMoveRows();
    }
    if (m_rows[row].chip == chip)
        return;
    m_rows[row].chip = chip;
    emit dataChanged(index(row), index(row), {ChipRole});
}

void ShownReactions::clear()
{
    // Reactions may have come back while the chips were leaving; then the rows stay.
    if (isPresent() || m_rows.isEmpty())
        return;
    beginResetModel();
    m_rows.clear();
    endResetModel();
}

QVariant ShownReactions::data(const QModelIndex &index, int role) const
{
    if (!checkIndex(index, CheckIndexOption::IndexIsValid))
        return {};
    const Row &row = m_rows[index.row()];
    return role == ChipRole ? QVariant::fromValue(row.chip) : role == NewRole ? QVariant(row.isNew) : QVariant();
}
