/*
 * Holds the files of one preview as a flat list model with a single role, `file`, that hands a
 * delegate the whole PreviewedFile. Rows can be removed and the first one replaced, but none are
 * added after construction.
 */
#pragma once

#include "previewed_file.h"

#include <QAbstractListModel>

// The files of a preview, in their order. The user may take some away.
class PreviewedFiles : public QAbstractListModel
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to a preview")
    Q_PROPERTY(int count READ count NOTIFY countChanged)

public:
    explicit PreviewedFiles(const QList<PreviewedFile> &files) : m_files(files) {}

    int count() const { return int(m_files.size()); }
    const QList<PreviewedFile> &all() const { return m_files; }
    QStringList paths() const;
    qint64 bytes() const;                   // of all that can be counted
    // An empty list gives a default PreviewedFile here, with no path and -1 bytes.
    PreviewedFile first() const { return m_files.value(0); }
    void replaceFirst(const PreviewedFile &file);
    Q_INVOKABLE void remove(int row);

    int rowCount(const QModelIndex &parent = {}) const override { return parent.isValid() ? 0 : count(); }
    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override { return {{Qt::UserRole, "file"}}; }

signals:
    void countChanged();

private:
    QList<PreviewedFile> m_files;
};
