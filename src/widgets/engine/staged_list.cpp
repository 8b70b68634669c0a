/*
 * A list model whose entries go in two steps: leave() marks a row but keeps it, so that a view can
 * still show it going, and gone() removes it. Entries are named by keys that count up, since row
 * numbers shift whenever an earlier row is removed.
 */
#include "staged_list.h"

int StagedList::add(const QVariantMap &entry)
{
    beginInsertRows({}, int(m_rows.size()), int(m_rows.size()));
    m_rows.append({++m_lastKey, entry});
    endInsertRows();
    // Copied before the signal, as a slot that adds another entry would raise m_lastKey.
    const int key = m_lastKey;
    emit changed();
    return key;
}

void StagedList::leave(int key)
{
    const int row = indexOf(key);
    // An unknown key or a second call changes nothing and emits nothing.
    if (row < 0 || m_rows[row].isLeaving)
        return;
    m_rows[row].isLeaving = true;
    emit dataChanged(index(row), index(row), {LeavingRole});
    emit changed();
}

void StagedList::gone(int key)
{
    const int row = indexOf(key);
    if (row < 0)
        return;
    beginRemoveRows({}, row, row);
    m_rows.removeAt(row);
    endRemoveRows();
    emit changed();
}

bool StagedList::isStaying(int key) const
{
    const int row = indexOf(key);
    return row >= 0 && !m_rows[row].isLeaving;
}

// Points into m_rows, so it holds only until the rows next change.
const QVariantMap *StagedList::last() const
{
    const int row = lastIndex();
    return row < 0 ? nullptr : &m_rows[row].entry;
}

int StagedList::lastKey() const
{
    const int row = lastIndex();
    return row < 0 ? 0 : m_rows[row].key;
}

// Skips those that are leaving: of A, B and C with C leaving it gives 1, and -1 when none stays.
int StagedList::lastIndex() const
{
    int row = int(m_rows.size()) - 1;
    while (row >= 0 && m_rows[row].isLeaving)
        --row;
    return row;
}

int StagedList::rowCount(const QModelIndex &parent) const
{
    return parent.isValid() ? 0 : int(m_rows.size());
}

QVariant StagedList::data(const QModelIndex &index, int role) const
{
    const Row &row = m_rows.at(index.row());
    switch (role) {
    case EntryRole: return row.entry;
    case KeyRole: return row.key;
    case LeavingRole: return row.isLeaving;
    default: return {};
    }
}

QHash<int, QByteArray> StagedList::roleNames() const
{
    return {{EntryRole, "entry"}, {KeyRole, "key"}, {LeavingRole, "isLeaving"}};
}

int StagedList::indexOf(int key) const
{
    const auto found = std::find_if(m_rows.begin(), m_rows.end(), [key](const Row &row) { return row.key == key; });
    return found == m_rows.end() ? -1 : int(found - m_rows.begin());
}
