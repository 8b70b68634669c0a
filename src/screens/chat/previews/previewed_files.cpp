/*
 * Keeps a preview's list and tells its views of each change. SendPreview listens to countChanged
 * and cancels itself at zero.
 */
#include "previewed_files.h"

QStringList PreviewedFiles::paths() const
{
    QStringList paths;
    for (const PreviewedFile &file : m_files)
        paths.append(file.path);
    return paths;
}

qint64 PreviewedFiles::bytes() const
{
    qint64 bytes = 0;
    // An uncountable file has -1 and must not lower the sum: 500, -1 and 200 give 700.
    for (const PreviewedFile &file : m_files)
        bytes += std::max<qint64>(file.bytes, 0);
    return bytes;
}

void PreviewedFiles::replaceFirst(const PreviewedFile &file)
{
    // Needs at least one file, as first() must not be called on an empty list.
    m_files.first() = file;
    emit dataChanged(index(0), index(0));
}

void PreviewedFiles::remove(int row)
{
    if (row < 0 || row >= count())
        return;
    beginRemoveRows({}, row, row);
    m_files.removeAt(row);
    endRemoveRows();
    emit countChanged();
}

QVariant PreviewedFiles::data(const QModelIndex &index, int role) const
{
    if (role != Qt::UserRole || !checkIndex(index, CheckIndexOption::IndexIsValid))
        return {};
    return QVariant::fromValue(m_files[index.row()]);
}
