#pragma once

#include <QList>
#include <QString>

// Files that belong to emoji, in the order in which they came.
class EmojiFiles
{
public:
    struct File
    {
        QString emoji;
        QString path;
        QString hash;                       // what the service calls this state of it; null = it never said
    };

    // That of the emoji as written, else of the same one with other variation selectors. Null when there is none.
    QString pathFor(const QString &emoji) const;
    File find(const QString &emoji) const;              // as written
    void put(const File &file);                         // without a hash the old one stays
    bool remove(const QString &emoji);                  // whether there was one
    const QList<File> &all() const { return m_files; }

private:
    QList<File> m_files;
};
