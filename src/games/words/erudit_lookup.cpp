/*
 * Tells whether a typed word is in the dictionary, and lets the user propose one that is missing.
 * Each input is brought to one form and judged at once; the verdict stays empty while the word is
 * too short or the dictionary is not loaded. When loading ends, the current word is judged again.
 */
#include "erudit_lookup.h"

#include "providers/session_providers.h"
#include "services/games/erudit_dictionary.h"
#include "services/games/erudit_service.h"
#include "texts/interface_text.h"
#include "utils/background.h"

namespace {
constexpr int shortestWord = 2;
}

// Takes its arguments by value, since a coroutine may go on after its caller's variables are gone.
QCoro::Task<bool> proposeWord(EruditPorts ports, QString word)
{
    try {
        const bool isTaken = co_await ports.games->erudit.suggestWord(word);
        ports.tell(isTaken ? fixedText<"eruditProposed">() : fixedText<"eruditNoProposals">());
        // A service that declines the proposal has answered too, so this is true for both toasts.
        co_return true;
    } catch (const std::exception &failure) {
        qInfo("[Erudit] a word can't be proposed: %s", failure.what());
        ports.tell(fixedText<"eruditNotProposed">(), {.isError = true});
    }
    co_return false;
}

void EruditLookup::classBegin()
{
    SessionProviders &providers = *engineObject<SessionProviders>(qmlEngine(this));
    m_ports = {&providers.games, &providers.nicknames, engineObject<AppToast>(qmlEngine(this))};
    inBackground(load());
}

QCoro::Task<> EruditLookup::load()
{
    const Turn life = m_life.current();
    co_await m_ports.games->dictionary.ensureLoaded();
    if (life.isCurrent())
        setInput(m_word);
}

void EruditLookup::setInput(const QString &input)
{
    m_word = input.trimmed().toUpper();
    // No value means not known yet, so isKnown and isMissing are both false then and nothing can
    // be proposed.
    m_verdict = m_word.size() < shortestWord ? std::nullopt : m_ports.games->dictionary.contains(m_word);
    emit changed();
}

QString EruditLookup::line() const
{
    if (m_word.size() < shortestWord)
        return {};
    if (!m_verdict)
        return fixedText<"eruditDictionaryLoads">();
    return (*m_verdict ? fixedText<"eruditWordExists">() : fixedText<"eruditWordMissing">()).arg(m_word);
}

void EruditLookup::propose()
{
    if (isMissing() && !m_isProposing)
        inBackground(send());
}

QCoro::Task<> EruditLookup::send()
{
    const Turn life = m_life.current();
    // Set before the wait, so a second press in the meantime sends nothing.
    m_isProposing = true;
    emit changed();
    const bool isAnswered = co_await proposeWord(m_ports, m_word);
    if (!life.isCurrent())
        co_return;
    m_isProposing = false;
    emit changed();
    if (isAnswered)
        emit proposed();
}
