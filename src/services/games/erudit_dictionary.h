#pragma once

#include "models/games/word_list.h"
#include "utils/single_flight.h"
#include "utils/worker.h"

// The word game's own list of words, read when it is first needed and kept from then on.
class EruditDictionary
{
public:
    explicit EruditDictionary(const QString &path = QStringLiteral(":/assets/dict/erudit_words.txt")) : m_path(path) {}

    QCoro::Task<> ensureLoaded();                           // never fails; after a failure the next call tries again
    std::optional<bool> contains(const QString &word);      // absent until the list is loaded, which this sets off
    const std::optional<WordList> &allWords() const { return m_words; }

    Worker &worker() { return m_worker; }                   // for whoever goes through all of them

private:
    QCoro::Task<> load();

    QString m_path;
    std::optional<WordList> m_words;
    SingleFlight<> m_loading;
    Worker m_worker;
};
