/*
 * Reads the word list once, at its first use, and finds words in it by binary search.
 */
#include "nouns.h"

#include <QFile>

#include <algorithm>

namespace standin {

const QStringList &nouns()
{
    static const QStringList list = [] {
        QFile file(WORD_LIST);
        QStringList words;
        if (file.open(QIODevice::ReadOnly))
            words = QString::fromUtf8(file.readAll()).toUpper().split('\n', Qt::SkipEmptyParts);
        return words;
    }();
    return list;
}

bool isNoun(const QString &word)
{
    // The word must come in capitals already, as the list does.
    return nouns().isEmpty() || std::binary_search(nouns().begin(), nouns().end(), word);
}

}
