/*
 * Runs one sea battle on the screen: it reads the state, keeps it as m_view, derives m_look from
 * it, and sends shots, surrender and mute. Events, a timer and finished actions all lead to
 * refresh(), which passes the answer to take() and then calls show(). Requests are coroutines, so
 * other calls can run while one waits; each takes a Turn beforehand and asks isCurrent() before it
 * touches the object again. m_shot is the shot under way, and either its own answer or a newer
 * board may clear it.
 */
#include "sea_battle_match.h"

#include "providers/chat/chat_provider.h"
#include "providers/games/game_events.h"
#include "providers/session_providers.h"
#include "repositories/outbox_repository.h"
#include "services/account/account_prefs.h"
#include "services/chat/chat_service.h"
#include "services/games/sea_battle_service.h"
#include "services/transport/api_exception.h"
#include "texts/interface_text.h"
#include "utils/background.h"

using namespace std::chrono_literals;

namespace {

AccountPrefs preferencesOf(SessionProviders &providers)
{
    return AccountPrefs(providers.preferences, providers.accounts.scope());
}

QString bracketed(const QStringList &items)
{
    return u'[' + items.join(QStringLiteral(", ")) + u']';
}

} // namespace

void SeaBattleMatch::componentComplete()
{
    // No stored value means not muted; toggleMute() relies on this when it removes the key instead
    // of storing false.
    m_isMuted = preferencesOf(providers()).getBool(muteKey()).value_or(false);
    connect(&games().events, &GameEvents::arrived, this, [this](const GameEvent &event) {
        if (event.concerns(m_gameId))
            inBackground(refresh());
    });
    connect(&games().events, &GameEvents::reconnected, this, [this] { inBackground(refresh()); });
    connect(&providers().chat, &ChatProvider::changed, this, &SeaBattleMatch::updateLook);      // for the names
    // The timer keeps ticking while the board is out of sight but then reads nothing. take() stops
    // it when the game is over.
    m_refreshing.startRepeating(10s, [this] {
        if (m_isSeen)
            inBackground(refresh());
    });
    inBackground(refresh());
    emit changed();
}

void SeaBattleMatch::setSeen(bool isSeen)
{
    // Reads at once only on the change from unseen to seen, and only while the timer runs, so a
    // finished game isn't read again.
    if (std::exchange(m_isSeen, isSeen) != isSeen && isSeen && m_refreshing.isActive())
        inBackground(refresh());
}

// Reading

QCoro::Task<> SeaBattleMatch::refresh()
{
    const Turn open = life();
    // Reads can overlap. If read 5 is already shown when read 4 arrives, 4 is dropped, and the
    // board doesn't go back in time.
    const int read = ++m_readsBegun;
    try {
        const QJsonObject answer = co_await games().seaBattle.getState(m_gameId);
        if (!open.isCurrent() || read < m_readShown)
            co_return;
        // Throws on a malformed answer before m_view is replaced, so the last good board stays and
        // the failure is handled below.
        take(answer);
        m_readShown = read;
        m_hasFailed = false;
    } catch (const std::exception &error) {
        logFailure("game not read", error);
        if (!open.isCurrent())
            co_return;
        m_hasFailed = true;
    }
    show();
}

void SeaBattleMatch::take(const QJsonObject &answer)
{
    // The aim belongs to the user and not to the answer, so it is carried over from the old view
    // and then checked against the new state.
    BattleView view{BattleState::fromJson(answer), games().myUserId(), m_view ? m_view->selected : std::nullopt};
    // A shot whose answer was lost may have counted all the same.
    if (view.selected && (!view.state.isActive() || view.target(*view.selected) != BattleView::Target::open))
        view.selected.reset();
    // The board may show the shot before its own answer comes. Clearing it here lets the next one
    // be fired, and shootAt() recognises this by m_shot having changed.
    if (m_shot && view.state.wasShotAt(*m_shot))
        m_shot.reset();
    if (gameAnswer::isOver(view.state.status))
        m_refreshing.stop();
    m_view = view;
    logGaps(answer);
}

// The fleet and the sectors come under many keys: when none was found, the log tells which there were.
void SeaBattleMatch::logGaps(const QJsonObject &answer) const
{
    const BattleState &state = m_view->state;
    // An onlooker has no fleet to miss, so this counts only for someone among the players.
    const bool lacksFleet = state.player(m_view->myId) && state.myShips.isEmpty();
    const bool hasSectors = std::ranges::any_of(state.players, [](const BattlePlayer &player) { return player.quadrant.has_value(); });
    if (!lacksFleet && (state.secretMode || hasSectors))
        return;
    const QString none = QStringLiteral("null");
    QStringList quadrants;
    for (const BattlePlayer &player : state.players)
        quadrants << (player.quadrant ? QString::number(*player.quadrant) : none);
    const QJsonObject game = gameAnswer::game(answer);
    const QJsonValue first = game["players"][0];
    DebugLogService::general(
        QStringLiteral("[SeaBattle] diag: mode=%1 status=%2 myShips=%3 quadrants=%4; top keys=%5, game keys=%6, player[0] keys=%7")
            .arg(game["mode"].toString(none), game["status"].toString(none), QString::number(state.myShips.size()), bracketed(quadrants),
                 bracketed(answer.keys()), bracketed(game.keys()), first.isObject() ? bracketed(first.toObject().keys()) : QStringLiteral("—")));
}

void SeaBattleMatch::show()
{
    updateLook();
    emit changed();
}

void SeaBattleMatch::updateLook()
{
    // A change of the chats can arrive before the first read has given a view.
    if (!m_view)
        return;
    const BattleLook look = BattleLook::of(*m_view, [this](qint64 userId) {
        return userId == m_view->myId ? fixedText<"gameYou">() : memberName(chat(), userId, fixedText<"gamePlayer">());
    });
    // Stores the new look in any case but signals only a real difference.
    if (std::exchange(m_look, look) != look)
        emit lookChanged();
}

// Shooting

void SeaBattleMatch::aimAt(QPoint shownCell)
{
    if (!m_view || !m_view->isMyTurn())
        return;
    // The tap is in shown cells, while target() and the selection use cells of the board.
    const QPoint cell = m_view->flipped(shownCell);
    switch (m_view->target(cell)) {
    case BattleView::Target::ownSector:
        return tell(fixedText<"battleOwnSector">());
    case BattleView::Target::spent:
        return;
    case BattleView::Target::open:
        // A second tap on the same cell takes the aim back.
        m_view->selected = m_view->selected == cell ? std::nullopt : std::optional(cell);
        show();
    }
}

void SeaBattleMatch::fire()
{
    // The dereference depends on canFire being set only with a selected cell, so show() has to
    // follow each change of the selection.
    if (m_look.canFire && !isFiring())
        inBackground(shootAt(*m_view->selected));
}

QCoro::Task<> SeaBattleMatch::shootAt(QPoint cell)
{
    const Turn open = life();
    // Set before the request starts, so that isFiring() holds off a second shot while this one
    // waits.
    m_shot = cell;
    show();
    std::optional<QString> failure;
    bool isAnswered = true;
    try {
        co_await games().seaBattle.shoot(m_gameId, cell.x(), cell.y(), OutboxRepository::newOpId());
    } catch (const ApiException &refusal) {
        // A refusal is still an answer: the shot's fate is known. After any other error it may or
        // may not have counted.
        failure = QString::fromUtf8(refusal.what());
    } catch (const std::exception &error) {
        logFailure("shot lost", error);
        failure = fixedText<"battleShotLost">();
        isAnswered = false;
    }
    if (!open.isCurrent())
        co_return;
    const bool isShown = m_shot != cell;                    // on the board, and the next may be under way
    // Only this shot's own mark is cleared; by now m_shot can hold the next one.
    if (!isShown)
        m_shot.reset();
    // The user may have aimed elsewhere in the meantime, and that aim must stay.
    if (!failure && m_view->selected == cell)
        m_view->selected.reset();
    // A lost answer is not reported if the board has already shown the shot.
    if (failure && (isAnswered || !isShown))
        tellFailure(*failure);
    show();
    if (isAnswered)
        co_await refresh();
}

// The buttons around the board

void SeaBattleMatch::surrender()
{
    inBackground(giveUp());
}

QCoro::Task<> SeaBattleMatch::giveUp()
{
    const Turn open = life();
    std::optional<QString> failure;
    try {
        co_await games().seaBattle.surrender(m_gameId);
    } catch (const ApiException &refusal) {
        // Status 404 has its own text; other refusals are shown in the words of the answer.
        failure = refusal.status == 404 ? fixedText<"battleSurrenderUnknown">() : QString::fromUtf8(refusal.what());
    } catch (const std::exception &error) {
        logFailure("surrender lost", error);
        failure = fixedText<"battleSurrenderFailed">();
    }
    if (open.isCurrent())                                   // it may be done, now or by an earlier try: the board tells
        co_await refresh();
    // Checked after the refresh: if the board no longer offers surrender, the message would only
    // mislead.
    if (failure && open.isCurrent() && m_look.canSurrender)
        tellFailure(*failure);
}

void SeaBattleMatch::toggleMute()
{
    // The button changes at once, and the choice is stored before the request is sent.
    m_isMuted = !m_isMuted;
    emit changed();
    if (m_isMuted)
        preferencesOf(providers()).setBool(muteKey(), true);
    else
        preferencesOf(providers()).remove(muteKey());
    inBackground(tellMuted());
}

QCoro::Task<> SeaBattleMatch::tellMuted()
{
    const Turn open = life();
    try {
        co_await games().seaBattle.setMuted(m_gameId, m_isMuted);
    } catch (const std::exception &error) {
        // Only logged: the local choice stands, and the user is told of it below all the same.
        logFailure("mute not told", error);
    }
    if (open.isCurrent())
        tell(m_isMuted ? fixedText<"battleMuted">() : fixedText<"battleUnmuted">());
}

void SeaBattleMatch::openChat()
{
    inBackground(findChat());
}

QCoro::Task<> SeaBattleMatch::findChat()
{
    // Makes earlier openings out of date, so that of several quick clicks only the last one's chat
    // is announced.
    const Turn latest = m_chatOpenings.next();
    ChatPtr record = chat();
    try {
        // A chat that is already at hand needs no request. If fetching fails, the record stays
        // empty and nothing is emitted.
        if (!record) {
            const Chat fetched = co_await providers().chatService.getChatInfo(chatId());
            record = std::make_shared<const Chat>(fetched);
        }
    } catch (const std::exception &error) {
        logFailure("chat not read", error);
    }
    if (record && latest.isCurrent())
        emit chatFound(QVariant::fromValue(record));
}
