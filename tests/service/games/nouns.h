#pragma once

#include <QStringList>

namespace standin {

// The words that the service knows, in capitals and sorted: the list that the build makes. Empty where it couldn't.
const QStringList &nouns();
bool isNoun(const QString &word);                           // without a list every word is one

}
