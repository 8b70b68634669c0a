/*
 * Sends the player's moves and tells how they went. A word goes through submitWord, an exchange or
 * a pass through submitTurn; both keep the rack busy until the table has been read again, so that
 * moves go one at a time. succeeds turns the failure of a request into a toast, and surrender and
 * cancel use it as well. A demo game sends no word, exchange or pass. After each wait the page may
 * be gone, so its life is checked before its parts are touched.
 */
#include "erudit_moves.h"

#include "erudit_lookup.h"
#include "repositories/outbox_repository.h"
#include "rules/erudit_demo.h"
#include "rules/erudit_wording.h"
#include "services/games/chiptune.h"
#include "services/games/erudit_service.h"
#include "services/games/game_answer.h"
#include "services/games/sea_battle_service.h"
#include "services/transport/refusal.h"
#include "texts/interface_text.h"
#include "utils/background.h"

using namespace std::chrono_literals;

// A word

void EruditMoves::playWord()
{
    const EruditTiles tiles = m_rack.hand().pending();
    if (m_rack.isBusy())
        return;
    // The label of a word that can't be played gives no reason; pressing the button tells it here.
    if (!m_rack.verdict().check.ok)
        return m_ports.tell(m_rack.verdict().check.error);
    if (!m_table.scene().isDemo) {
        inBackground(submitWord(tiles));
        return;
    }
    // The demo has no service to ask: the new state is worked out here and given to the table.
    m_table.apply(demoApply(m_table.scene().state, tiles, m_rack.hand().standing()));
    celebrate(tiles);
}

QCoro::Task<> EruditMoves::submitWord(EruditTiles tiles)
{
    const Turn life = m_life.current();
    // Kept from before the request, because the verdict may change while the answer is awaited,
    // and a refusal must be matched with the words that were sent.
    const QStringList formedWords = m_rack.verdict().formedWords();
    bool isAnswered = true, isTaken = false;
    m_rack.setBusy(true);
    try {
        const QJsonObject answer = co_await m_ports.games->erudit.playWord(m_table.gameId(), tiles, OutboxRepository::newOpId());
        if (!life.isCurrent())
            co_return;
        // A word that the service does not know comes back in an ordinary answer, not as an
        // exception. Without this field the move was taken.
        const QString rejected = answer.value("rejected_word").toString();
        isTaken = rejected.isEmpty();
        if (isTaken)
            celebrate(tiles);
        else
            tellUnknownWord(rejected);
    } catch (const ApiException &refusal) {
        if (!life.isCurrent())
            co_return;
        // isAnswered stays true after a refusal, so the table is read again: the board here may
        // have been out of date.
        tellRefusal(refusal, formedWords);
    } catch (const std::exception &) {
        if (!life.isCurrent())
            co_return;
        isAnswered = false;
        m_ports.tell(fixedText<"eruditNoAnswer">());
    }
    if (isAnswered)
        co_await m_table.refresh();
    if (!life.isCurrent())
        co_return;
    // Only after the refresh: taken back sooner, the tiles would leave the board before it shows
    // them as played, and come back to the rack for a moment.
    if (isTaken)
        m_rack.takeAllBack();
    m_rack.setBusy(false);
}

void EruditMoves::celebrate(const EruditTiles &tiles)
{
    // The second argument is true when the whole rack was laid in one move.
    m_ports.games->chiptune.word(int(tiles.size()), tiles.size() == eruditRackSize);
    m_table.celebrate(tiles);
}

void EruditMoves::tellRefusal(const ApiException &refusal, const QStringList &formedWords)
{
    const MoveRefusal reason = MoveRefusal::of(refusal, formedWords);
    if (reason.unknownWord)
        tellUnknownWord(*reason.unknownWord);
    else
        m_ports.tell(reason.text);
}

// The toast may outlast the page.
void EruditMoves::tellUnknownWord(const QString &word)
{
    m_ports.games->chiptune.sad();
    // The action holds copies of the ports and the word, not this object.
    const auto propose = [ports = m_ports, word] { inBackground(proposeWord(ports, word)); };
    m_ports.tell(fixedText<"eruditNotInDictionary">() + ": " + word,
                 {.action = fixedText<"eruditToDictionary">(), .onAction = propose, .duration = 5s});
}

// The other moves

void EruditMoves::exchange()
{
    const QStringList letters = m_rack.hand().chosenLetters();
    if (letters.isEmpty() || m_rack.isBusy())
        return;
    if (m_table.scene().isDemo) {
        m_ports.tell(fixedText<"eruditDemoExchange">().arg(letters.join(u", ")));
        m_rack.endExchange();
        return;
    }
    // These excuses go by position: too dear, refused, lost.
    inBackground(submitTurn(m_ports.games->erudit.exchange(m_table.gameId(), letters, OutboxRepository::newOpId()),
                            {fixedText<"eruditExchangeTooDear">(), fixedText<"eruditExchangeRefused">(), fixedText<"eruditNoAnswer">()}));
}

void EruditMoves::pass()
{
    if (m_table.scene().isDemo)
        m_ports.tell(fixedText<"eruditDemoPass">());
    else if (!m_rack.isBusy())
        inBackground(submitTurn(m_ports.games->erudit.pass(m_table.gameId(), OutboxRepository::newOpId()),
                                {.refused = fixedText<"eruditPassRefused">(), .lost = fixedText<"eruditNoAnswer">()}));
}

// Runs an exchange or a pass to its end. Laid tiles and chosen letters are given up only when the
// service has taken the turn; after a failure the user finds them as they were and can try again.
QCoro::Task<> EruditMoves::submitTurn(QCoro::Task<> request, Excuses excuses)
{
    const Turn life = m_life.current();
    m_rack.setBusy(true);
    const bool isTaken = co_await succeeds(std::move(request), excuses);
    // succeeds is true only while the page lives, so the rack can be used here without another
    // check. The refresh is a new wait, hence the check after it.
    if (isTaken) {
        m_rack.endExchange();
        m_rack.takeAllBack();
        co_await m_table.refresh();
    }
    if (life.isCurrent())
        m_rack.setBusy(false);
}

QCoro::Task<bool> EruditMoves::succeeds(QCoro::Task<> request, Excuses excuses)
{
    const Turn life = m_life.current();
    // The words for a lost request are the fallback; the branches below replace them only if they
    // have some of their own.
    QString excuse = excuses.lost;
    try {
        co_await request;
        co_return life.isCurrent();
    } catch (const ApiException &refusal) {
        if (refusal.status == 402 && !excuses.tooDear.isEmpty())
            excuse = excuses.tooDear;
        else if (!excuses.refused.isEmpty())
            excuse = QString(excuses.refused).replace(QLatin1String("%1"), refusal.message);
    } catch (const std::exception &failure) {
        qInfo("[Erudit] no answer: %s", failure.what());
    }
    if (life.isCurrent())
        m_ports.tell(excuse);
    co_return false;
}

// Ways out

void EruditMoves::surrender()
{
    inBackground(submitSurrender());
}

QCoro::Task<> EruditMoves::submitSurrender()
{
    const Turn life = m_life.current();
    const Excuses excuses{.refused = fixedText<"eruditSurrenderRefused">(), .lost = fixedText<"eruditSurrenderLost">()};
    // giveUp runs inside succeeds, so whatever it throws is told with these excuses.
    const bool isTaken = co_await succeeds(giveUp(), excuses);
    if (!isTaken)
        co_return;
    co_await m_table.refresh();
    if (life.isCurrent())
        m_table.watch();
}

// Without an answer it may be done all the same: the game tells.
QCoro::Task<> EruditMoves::giveUp()
{
    const Turn life = m_life.current();
    std::exception_ptr silence;
    // A failure is kept and handled below the catch, as C++ allows no co_await inside a handler.
    try {
        co_await m_ports.games->erudit.surrender(m_table.gameId());
        co_return;
    } catch (const std::exception &) {
        silence = std::current_exception();
        if (!mayBeDone(silence))
            throw;
    }
    if (life.isCurrent())
        co_await m_table.refresh();
    if (life.isCurrent())
        co_await m_table.fetchMoves();
    // The game has been read again and shows neither an end nor a surrender, so the first failure
    // is thrown after all. If it shows one, this returns normally and counts as a success.
    if (life.isCurrent() && !m_table.scene().isFinished() && !m_table.scene().hasGivenUp)
        std::rethrow_exception(silence);
}

void EruditMoves::cancelGathering()
{
    inBackground(submitCancel());
}

QCoro::Task<> EruditMoves::submitCancel()
{
    const Excuses excuses{.refused = fixedText<"eruditCancelRefused">(), .lost = fixedText<"eruditCancelLost">()};
    const bool isTaken = co_await succeeds(m_ports.games->erudit.cancel(m_table.gameId()), excuses);
    if (!isTaken)
        co_return;
    m_table.close();                            // or the end is told on a page that goes away
    emit cancelled();
}

// The next game

void EruditMoves::rematch()
{
    if (!m_isRematching)
        inBackground(createRematch());
}

void EruditMoves::setRematching(bool isRematching)
{
    m_isRematching = isRematching;
    emit rematchingChanged();
}

QCoro::Task<> EruditMoves::createRematch()
{
    const Turn life = m_life.current();
    // A copy, so that the players and the chat stay those of the ended game through all the waits.
    const EruditState state = m_table.scene().state;
    const bool vsBot = std::ranges::any_of(state.players, &EruditPlayer::isRobot);
    QList<qint64> invited;
    for (const EruditPlayer &player : state.players) {
        // Against a robot only this player is invited, and vsBot asks for the opponent: players 7
        // and a robot give [7], while people 7 and 9 give [7, 9].
        if (!vsBot || player.userId == m_table.scene().myUserId)
            invited.append(player.userId);
    }
    setRematching(true);
    std::optional<qint64> gameId;
    bool isChatTaken = false;
    QString excuse = fixedText<"eruditNoRematch">();
    try {
        const QJsonObject answer = co_await m_ports.games->erudit.createGame(state.chatId, invited, vsBot);
        gameId = gameAnswer::createdId(answer);
    } catch (const ApiException &refusal) {
        // A conflict means that the chat already has a game, which is then looked for instead of
        // telling the refusal.
        isChatTaken = refusal.status == 409;
        excuse = fixedText<"eruditRematchRefused">().arg(refusal.message);
    } catch (const std::exception &) {
        excuse = fixedText<"eruditRematchLost">();
    }
    if (!life.isCurrent())
        co_return;
    // An answer without an id gives no game either and ends in the excuse set at the start.
    if (gameId)
        emit nextGameFound(*gameId, state.chatId, false);
    else if (isChatTaken)
        co_await joinRunningGame(state.chatId);
    else
        m_ports.tell(excuse);
    // Checked again, as joinRunningGame may have waited.
    if (life.isCurrent())
        setRematching(false);
}

// Most likely an opponent has asked for the rematch first, and it waits for this player's yes.
QCoro::Task<> EruditMoves::joinRunningGame(qint64 chatId)
{
    const Turn life = m_life.current();
    const qint64 endedId = m_table.gameId();
    Games &games = *m_ports.games;
    std::optional<qint64> gameId;
    bool isWordGame = false;
    try {
        const std::optional<QJsonObject> running = co_await games.seaBattle.activeGameForChat(chatId);
        // The game that has just ended may still be reported as the chat's active one; opening it
        // again would lead nowhere.
        if (running && gameAnswer::number(running->value("id")) != endedId) {
            gameId = gameAnswer::number(running->value("id"));
            isWordGame = gameAnswer::type(*running) == gameAnswer::erudit;
        }
    } catch (const std::exception &failure) {
        // A failed search is only logged; the user gets the same toast as when no other game is
        // found.
        qInfo("[Erudit] joining the chat's game: %s", failure.what());
    }
    if (!life.isCurrent())
        co_return;
    if (gameId)
        emit nextGameFound(*gameId, chatId, !isWordGame);
    else
        m_ports.tell(fixedText<"eruditOpponentBusy">());
}
