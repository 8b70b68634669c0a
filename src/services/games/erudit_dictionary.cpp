/*
 * Loads a word list in the background when it is first needed and answers lookups from memory
 * afterwards.
 */
#include "erudit_dictionary.h"

#include "utils/background.h"

#include <QFile>
#include <QStringDecoder>

namespace {
WordList readList(const QString &path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        throw std::runtime_error(file.errorString().toStdString());
    QStringDecoder decode(QStringDecoder::Utf8);
    // The decoding happens as the result becomes a QString, so hasError can only be asked after
    // this line.
    const QString text = decode(file.readAll());
    if (decode.hasError())
        throw std::runtime_error("the list is no UTF-8");
    return WordList::parse(text);
}
}

QCoro::Task<> EruditDictionary::ensureLoaded()
{
    if (m_words)
        co_return;
    auto loading = m_loading.run([this] { return load(); });
    co_await loading;
}

std::optional<bool> EruditDictionary::contains(const QString &word)
{
    if (m_words)
        return m_words->contains(word);
    // The first question starts the loading and gets no verdict; nullopt means "not known yet",
    // not "no such word".
    inBackground(ensureLoaded());
    return std::nullopt;
}

QCoro::Task<> EruditDictionary::load()
{
    auto reading = m_worker.run([path = m_path] { return readList(path); });
    try {
        m_words = co_await reading;
        qDebug("[EruditDict] loaded %d words", int(m_words->words().size()));
    } catch (const std::exception &error) {
        qDebug("[EruditDict] load failed: %s", error.what());
    }
}
