#include "word_list.h"

QString WordList::normalize(const QString &word)
{
    return word.toUpper().replace(u'Ё', u'Е');
}

WordList WordList::parse(QStringView text)
{
    WordList list;
    for (const QStringView line : text.tokenize(u'\n')) {
        const QString word = normalize(line.trimmed().toString());
        if (word.isEmpty() || list.m_set.contains(word))
            continue;
        list.m_set.insert(word);
        list.m_words.append(word);
    }
    return list;
}
