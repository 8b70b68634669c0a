#pragma once

#include "reaction_chip.h"

#include <QAbstractListModel>

// The chips that a message shows now. Each keeps its row as long as its emoji stays; when the last reaction is taken
// back the chips stay until clear(), so that they can leave in motion.
class ShownReactions : public QAbstractListModel
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(ReactionChips reactions MEMBER m_reactions WRITE setReactions NOTIFY reactionsChanged)
    Q_PROPERTY(bool isPresent READ isPresent NOTIFY reactionsChanged)

public:
    using QAbstractListModel::QAbstractListModel;

    void setReactions(const ReactionChips &reactions);
    bool isPresent() const { return !m_reactions.list.isEmpty(); }
    Q_INVOKABLE void clear();

    int rowCount(const QModelIndex &parent = {}) const override { return parent.isValid() ? 0 : int(m_rows.size()); }
    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override { return {{ChipRole, "chip"}, {NewRole, "isNew"}}; }

signals:
    void reactionsChanged();

private:
    enum Role { ChipRole = Qt::UserRole, NewRole };
    struct Row
    {
        ReactionChip chip;
        bool isNew = false;                 // came to others
    };

    void put(int row, const ReactionChip &chip, bool isNew);

    ReactionChips m_reactions;
    QList<Row> m_rows;
};
