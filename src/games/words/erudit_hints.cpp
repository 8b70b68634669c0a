/*
 * Finds the best moves on a worker, takes payment where the game has coins, and lays the chosen
 * hint on the rack. ask starts buy, which runs search, then pay, and only then stores the hints
 * with the position they were found for. While that position stands, arePaid holds, and asking
 * again merely steps through the list. After each wait the code checks that the page still lives,
 * and search also that the game has not moved on.
 */
#include "erudit_hints.h"

#include "providers/games/hint_payments.h"
#include "services/games/erudit_dictionary.h"
#include "services/transport/api_exception.h"
#include "texts/interface_text.h"
#include "utils/background.h"

EruditHints::EruditHints(const EruditPorts &ports, EruditTable &table, EruditRack &rack, QObject *parent)
    : QObject(parent), m_ports(ports), m_table(table), m_rack(rack)
{
    connect(&rack, &EruditRack::changed, this, &EruditHints::changed);
}

QString EruditHints::note() const
{
    const EruditScene &scene = m_table.scene();
    // The payments are asked too, since a position can be paid for while this object holds no
    // hints for it.
    if (arePaid() || m_ports.games->hintPayments.isPaid(m_table.gameId(), scene.position()))
        return fixedText<"eruditHintPaid">();
    return scene.state.coins ? fixedText<"eruditHintPrice">() : fixedText<"eruditHintFree">();
}

bool EruditHints::isOnBoard() const
{
    const auto isAlike = [](const EruditTile &one, const EruditTile &other) { return one.cell() == other.cell() && one.letter == other.letter; };
    // The order in which the tiles were laid does not matter. arePaid has to come first: it makes
    // sure that the list is not empty before it is indexed.
    return arePaid() && std::ranges::is_permutation(m_hints[m_index].tiles, m_rack.hand().pending(), isAlike);
}

QString EruditHints::line() const
{
    const QString word = m_hints.value(m_index).word;
    return hasOthers() ? fixedText<"eruditHintOf">().arg(word).arg(m_index + 1).arg(m_hints.size()) : fixedText<"eruditOnlyHint">().arg(word);
}

void EruditHints::ask()
{
    if (!canAsk())
        return;
    // If the shown hint lies on the board, go to the next; if the user has changed the tiles, lay
    // the same one again.
    if (arePaid())
        return step(isOnBoard() ? 1 : 0);
    EruditDictionary &dictionary = m_ports.games->dictionary;
    if (dictionary.allWords()) {
        inBackground(buy(*dictionary.allWords()));
    } else {
        // The search does not start by itself after loading: the user has to ask again.
        inBackground(dictionary.ensureLoaded());
        m_ports.tell(fixedText<"eruditDictionaryNotReady">());
    }
}

void EruditHints::step(int by)
{
    if (!arePaid() || !m_table.scene().canAct())
        return;
    // Adding the size lets a step back wrap round: with 5 hints, from index 0 by -1, (0 - 1 + 5) %
    // 5 = 4.
    m_index = int((m_index + by + m_hints.size()) % m_hints.size());
    if (!m_rack.flyIn(m_hints[m_index].tiles))
        m_ports.tell(fixedText<"eruditRackChanged">());
}

QCoro::Task<> EruditHints::buy(WordList words)
{
    const Turn life = m_life.current();
    // Taken before the first wait. Should the game move on during the payment, the hints are
    // stored under this old position, arePaid is false and step lays nothing.
    const QString position = m_table.scene().position();
    setBusy(true);
    const QList<EruditHint> hints = co_await search(words);
    if (!life.isCurrent())
        co_return;
    bool isBought = !hints.isEmpty();
    if (isBought && m_table.scene().state.coins)
        isBought = co_await pay(position);
    if (!life.isCurrent())
        co_return;
    if (isBought) {
        // Replaced only after success, so a failed search or payment leaves the earlier hints as
        // they were.
        m_hints = hints;
        m_position = position;
        m_index = 0;
    }
    setBusy(false);
    if (isBought)
        step(0);
}

// Finds none that would come too late, or else says why.
QCoro::Task<QList<EruditHint>> EruditHints::search(WordList words)
{
    const Turn life = m_life.current();
    const QString position = m_table.scene().position();
    // The worker gets its own copy of the state, as the table may change while it searches.
    auto searching = m_ports.games->dictionary.worker().run([state = m_table.scene().state, words] {
        return findBestMoves(state.board, state.boardSize, words, state.rack);
    });
    QList<EruditHint> hints;
    try {
        hints = co_await searching;
        // Hints for a board that has changed are dropped without a word, and an empty list keeps
        // buy from charging for them.
        if (!life.isCurrent() || m_table.scene().position() != position || !m_table.scene().canAct())
            hints.clear();
        else if (hints.isEmpty())
            m_ports.tell(fixedText<"eruditNoMove">());
    } catch (const std::exception &failure) {
        qWarning("[Erudit] the search for moves failed: %s", failure.what());
        if (life.isCurrent())
            m_ports.tell(fixedText<"eruditHintFailed">());
    }
    co_return hints;
}

QCoro::Task<bool> EruditHints::pay(QString position)
{
    const Turn life = m_life.current();
    QString excuse;
    try {
        const std::optional<qint64> coins = co_await m_ports.games->hintPayments.pay(m_table.gameId(), position);
        if (coins && life.isCurrent())
            m_table.setCoins(*coins);
        // Also true when the answer has no balance or the page is gone: the payment went through,
        // and buy checks the page itself.
        co_return true;
    } catch (const ApiException &refusal) {
        if (refusal.status == 402 && life.isCurrent())
            excuse = fixedText<"eruditHintTooDear">().arg(m_table.scene().coins().value_or(0));
        else
            excuse = fixedText<"eruditNotCharged">().arg(refusal.message);
    } catch (const std::exception &) {
        excuse = fixedText<"eruditHintFailed">();
    }
    if (life.isCurrent())
        m_ports.tell(excuse);
    co_return false;
}

void EruditHints::setBusy(bool isBusy)
{
    m_isBusy = isBusy;
    emit changed();
}
