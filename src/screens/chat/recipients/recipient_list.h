/*
 * Declares a list model of recipients whose choice can change without a reset of the rows.
 */
#pragma once

#include "recipients.h"

#include <QAbstractListModel>

// Recipients as rows, and which of them are chosen.
class RecipientList : public QAbstractListModel
{
    Q_OBJECT

public:
    using QAbstractListModel::QAbstractListModel;

    void show(const QList<Recipient> &recipients, const QList<qint64> &chosen);
    void choose(const QList<qint64> &chosen);
    qint64 chatId(int row) const { return m_recipients.at(row).chatId; }

    int rowCount(const QModelIndex &parent = {}) const override { return parent.isValid() ? 0 : int(m_recipients.size()); }
    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override;

private:
    // From Qt::UserRole on, so that none collides with Qt's own roles.
    enum Role { ChatIdRole = Qt::UserRole, NameRole, SubtitleRole, AvatarUrlRole, IsSelfRole, IsGroupRole, IsChosenRole };

    QList<Recipient> m_recipients;
    // Chat ids, not rows: it may hold chats that the present search leaves out.
    QList<qint64> m_chosen;
};
