/*
 * Keeps one game in step with the service. Events, a reconnection and a ten-second timer start
 * readings, and each reading that still counts ends in `apply`, which stores the state, feeds the
 * move log and emits the signals. The demo goes to `apply` directly. Coroutines that resume late
 * are held off by turns and by the readings' numbers. `open` comes first, as it sets the id and
 * the scene that the others use.
 */
#include "erudit_table.h"

#include "providers/chat/people/nickname_provider.h"
#include "providers/games/game_events.h"
#include "providers/games/hint_payments.h"
#include "rules/erudit_demo.h"
#include "rules/erudit_rules.h"
#include "rules/erudit_wording.h"
#include "services/games/chiptune.h"
#include "services/games/erudit_service.h"
#include "services/transport/api_exception.h"
#include "tile_in_qml.h"
#include "utils/background.h"

using namespace std::chrono_literals;

void EruditTable::open(qint64 gameId, qint64 chatId, qint64 myUserId, bool isToWatch)
{
    m_gameId = gameId;
    m_openedAt = Clock::current().elapsed();
    m_scene = {.myUserId = myUserId, .isDemo = gameId < 0, .isOpenedToWatch = isToWatch};
    // Returns before any connection or timer is made, so the demo isn't polled: `setSeen` asks
    // only while the timer is active.
    if (m_scene.isDemo)
        return apply(demoState(chatId, myUserId));

    inBackground(refresh());
    connect(&m_ports.games->events, &GameEvents::arrived, this, [this](const GameEvent &event) {
        if (event.gameId == m_gameId)
            inBackground(refresh());
    });
    connect(&m_ports.games->events, &GameEvents::reconnected, this, &EruditTable::poll);
    connect(m_ports.nicknames, &NicknameProvider::changed, this, [this] {
        readNicknames();
        emit changed();
    });
    m_polling.startRepeating(10s, [this] {
        if (m_isSeen)
            poll();
    });
}

void EruditTable::setSeen(bool isSeen)
{
    // The timer's ticks do nothing while the page is unseen, so the change to seen reads at once
    // instead of waiting up to ten seconds.
    if (std::exchange(m_isSeen, isSeen) != isSeen && isSeen && m_polling.isActive())
        poll();
    if (isSeen && std::exchange(m_isEndUnheard, false))
        soundEnd();
}

void EruditTable::poll()
{
    // After the end only an event for this game starts another reading.
    if (!m_scene.isFinished())
        inBackground(refresh());
}

void EruditTable::close()
{
    disconnect(&m_ports.games->events, nullptr, this, nullptr);
    m_polling.stop();
    // Readings still on their way hold the earlier turn and drop their answer or failure.
    m_life.next();
}

QCoro::Task<> EruditTable::refresh()
{
    const Turn life = m_life.current();
    // Numbered before the wait, as answers may overtake each other: if 5 answers before 4,
    // `m_answered` is 5 and 4 is dropped. In the order 4, 5 both are applied.
    const int number = ++m_asked;
    try {
        const EruditState state = co_await m_ports.games->erudit.getState(m_gameId);
        if (!life.isCurrent() || number < m_answered)
            co_return;
        m_answered = number;
        // Only a reading asked for after `setCoins` may replace its coins. If 7 was the last
        // number then, the answer to 7 keeps them and that to 8 clears them.
        if (number > m_askedBeforeCoins)
            m_scene.coinsAfterHint.reset();
        apply(state);
        if (m_scene.isAwaited())                // the yes with which the page was opened may have been lost
            inBackground(accept());
    } catch (const std::exception &failure) {
        // Once a game is loaded, a failed reading leaves the last state in place.
        if (life.isCurrent() && !m_scene.isLoaded)
            fail(failure);
    }
}

// A failure is only logged: each applied reading that still finds the scene awaited sends it
// again.
QCoro::Task<> EruditTable::accept()
{
    try {
        co_await m_ports.games->erudit.accept(m_gameId);
    } catch (const std::exception &failure) {
        qInfo("[Erudit] accept failed: %s", failure.what());
    }
}

void EruditTable::fail(const std::exception &failure)
{
    DebugLogService::general(QStringLiteral("[Erudit] load failed game=%1: %2").arg(m_gameId).arg(QString::fromUtf8(failure.what())));
    const auto *refusal = dynamic_cast<const ApiException *>(&failure);
    m_error = loadFailureText(refusal ? refusal->status : std::nullopt, m_scene.isSpectator());
    emit changed();
}

void EruditTable::apply(const EruditState &state)
{
    const bool isFirst = !std::exchange(m_scene.isLoaded, true);
    // Compares the state that is replaced with its successor. An equal one still emits the
    // signals, but doesn't stop the pending show of the last move.
    const bool isNew = std::exchange(m_scene.state, state) != state;
    if (state.isFinished())
        m_ports.games->hintPayments.forget(m_gameId);
    m_error.clear();
    m_log.observe(state);
    readNicknames();
    emit applied();
    emit changed();
    emit movesChanged();

    // `m_hasEnded` has to be set before `isFirst` is looked at: a game that was already over when
    // opened then stays silent at later readings too.
    if (state.isFinished() && !std::exchange(m_hasEnded, true) && !isFirst) {
        if (m_isSeen)
            soundEnd();
        else
            m_isEndUnheard = true;                          // no fanfare into a call
    }
    if (isFirst)
        showLastMoveSoon();
    else if (isNew)
        m_lastMoveDue.stop();
    // With two players nobody plays on after one has given up.
    const bool mayHaveGivenUp = m_scene.playerCount() > 2 && m_scene.canPlay() && !m_areMovesKnown;
    // `m_areMovesKnown` stays false after a failed fetch, so the second condition tries again with
    // the next state.
    if ((isNew && m_movesOpen) || mayHaveGivenUp)
        inBackground(fetchMoves());
}

void EruditTable::watch()
{
    // May be called repeatedly: `gaveUp` is emitted the first time only.
    if (!std::exchange(m_scene.hasGivenUp, true))
        emit gaveUp();
    emit changed();
}

void EruditTable::readNicknames()
{
    if (m_scene.isDemo)                         // its robot is nobody, whoever has that id
        return;
    for (const EruditPlayer &player : std::as_const(m_scene.state.players))
        m_scene.nicknames.insert(player.userId, m_ports.nicknames->nickname(player.userId));
}

void EruditTable::setCoins(qint64 coins)
{
    m_scene.coinsAfterHint = coins;
    // Readings up to this number may have been answered before the coins changed.
    m_askedBeforeCoins = m_asked;
    emit changed();
}

void EruditTable::soundEnd()
{
    Chiptune &sounds = m_ports.games->chiptune;
    if (m_scene.state.winnerId == m_scene.myUserId)
        sounds.word(eruditRackSize, true);
    else
        sounds.sad();
}

// What the others have played meanwhile is shown once the page has arrived.
void EruditTable::showLastMoveSoon()
{
    const EruditState &state = m_scene.state;
    // A last move without a user counts as the user's own and isn't shown.
    if (state.isFinished() || state.lastMoveTiles.isEmpty() || state.lastMoveUserId.value_or(m_scene.myUserId) == m_scene.myUserId)
        return;
    // Counts from the opening: after 300 ms another 700 ms are left, after 1400 ms the rest is
    // negative and 500 ms are taken. The tiles are read when the timer fires.
    const milliseconds left = 1s - (Clock::current().elapsed() - m_openedAt);
    m_lastMoveDue.start(left < 0ms ? 500ms : left, [this] { celebrate(m_scene.state.lastMoveTiles); });
}

QVariantList EruditTable::celebrating() const
{
    return tilesInQml(m_celebrating);
}

void EruditTable::celebrate(const EruditTiles &tiles)
{
    m_celebrating = tiles;
    emit celebratingChanged();
    // Longer for more tiles: three take 1150 + 330 = 1480 ms.
    m_celebrationEnd.start(1150ms + 110ms * tiles.size(), [this] {
        m_celebrating.clear();
        emit celebratingChanged();
    });
}

void EruditTable::setMovesOpen(bool isOpen)
{
    m_movesOpen = isOpen;
    // Emitted before the fetch, so the page opens with the lines the log already has.
    emit movesChanged();
    if (isOpen)
        inBackground(fetchMoves());
}

QVariantList EruditTable::moves() const
{
    QVariantList columns;
    for (const EruditPlayer &player : m_scene.state.players)
        columns.append(m_log.linesOf(player.userId));
    return columns;
}

QCoro::Task<> EruditTable::fetchMoves()
{
    if (m_scene.isDemo)
        co_return;
    // Of overlapping fetches only the one started last may change the log.
    const Turn fetch = m_moveFetches.next();
    try {
        const auto moves = co_await m_ports.games->erudit.moves(m_gameId);
        if (!fetch.isCurrent())
            co_return;
        // An answer without moves counts as known too, so it isn't asked for again at each state.
        m_areMovesKnown = true;
        if (!moves)
            co_return;
        m_log.setServerMoves(*moves);
        if (m_log.hasGivenUp(m_scene.myUserId))
            watch();
        emit movesChanged();
    } catch (const std::exception &failure) {
        qInfo("[Erudit] the moves can't be fetched: %s", failure.what());
        if (fetch.isCurrent())
            m_areMovesKnown = false;            // the next reading asks again
    }
}
