#pragma once

#include <QSet>
#include <QStringList>

// The words that count in the word game. Copies are cheap, and may go to other threads.
class WordList
{
public:
    static QString normalize(const QString &word);          // in capitals, with Е for Ё
    static WordList parse(QStringView text);                // one word a line

    bool contains(const QString &word) const { return m_set.contains(normalize(word)); }
    const QStringList &words() const { return m_words; }    // normalized, in the order of the text

private:
    QStringList m_words;
    QSet<QString> m_set;
};
