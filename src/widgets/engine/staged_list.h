#pragma once

#include <QAbstractListModel>
#include <QVariantMap>

// A list whose entries leave the screen in motion: an entry that leaves stays a row until its view calls gone().
class StagedList : public QAbstractListModel
{
    Q_OBJECT

public:
    using QAbstractListModel::QAbstractListModel;

    int add(const QVariantMap &entry);              // answers its key
    void leave(int key);
    Q_INVOKABLE void gone(int key);                 // also takes away what never began to leave
    bool isStaying(int key) const;
    const QVariantMap *last() const;                // the newest entry that isn't leaving
    int lastKey() const;                            // 0 when there is none
    Q_INVOKABLE int lastIndex() const;              // -1 when there is none
    int indexOf(int key) const;

    int rowCount(const QModelIndex &parent = {}) const override;
    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override;

signals:
    void changed();

private:
    enum Role { EntryRole = Qt::UserRole, KeyRole, LeavingRole };
    struct Row
    {
        int key;
        QVariantMap entry;
        bool isLeaving = false;
    };

    QList<Row> m_rows;
    int m_lastKey = 0;
};
