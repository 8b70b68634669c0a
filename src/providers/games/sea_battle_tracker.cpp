/*
 * Keeps two views of running games, the user's own in `m_games` and one for each chat in
 * `m_liveByChat`, both filled by apply() from the service's answers. An event only causes
 * requests. A request about one chat raises that chat's epoch before it waits, and its answer is
 * dropped if the epoch has moved on or the account was left. setGames() and setLive() are where
 * the views change, and they signal only real changes. Until start() was called, events and
 * rechecks do nothing.
 */
#include "sea_battle_tracker.h"

#include "services/games/sea_battle_service.h"
#include "services/transport/api_exception.h"
#include "utils/background.h"
#include "utils/json.h"

using gameAnswer::number;

namespace {

constexpr std::chrono::seconds fullScanPause(60);

// The order matters: TrackedGame takes a player's colour from the index in it. Players without a
// `join_order` count as 0 and keep their order among themselves.
QList<QJsonObject> playersOf(const QJsonObject &game)
{
    QList<QJsonObject> players = json::objects(game["players"].toArray());
    std::stable_sort(players.begin(), players.end(), [](const QJsonObject &a, const QJsonObject &b) {
        return number(a["join_order"]).value_or(0) < number(b["join_order"]).value_or(0);
    });
    return players;
}

// The first of the three times that can be read wins: without `current_turn_since`, a last move at
// 10:05 is taken although the game was updated at 10:07.
std::optional<QDateTime> turnStartOf(const QJsonObject &game)
{
    for (const char *key : {"current_turn_since", "last_move_at", "updated_at"}) {
        if (const auto time = json::time(game[QLatin1String(key)]))
            return time;
    }
    return std::nullopt;
}

void logFailure(const std::exception &error)
{
    DebugLogService::general(QStringLiteral("[SeaBattle] tracker: no answer: ") + QString::fromUtf8(error.what()));
}

} // namespace

SeaBattleTracker::SeaBattleTracker(SeaBattleService &service, SignedInUser signedInUser)
    : m_service(service), m_signedInUser(std::move(signedInUser))
{
}

std::optional<TrackedGame> SeaBattleTracker::topGame() const
{
    return m_games.isEmpty() ? std::nullopt : std::optional(m_games.first());
}

// Answers a copy, which stays valid when the list is replaced during a wait.
std::optional<TrackedGame> SeaBattleTracker::myGame(qint64 gameId) const
{
    const auto found = std::ranges::find(m_games, gameId, &TrackedGame::id);
    return found == m_games.end() ? std::nullopt : std::optional(*found);
}

void SeaBattleTracker::resumeAccount() { start(m_signedInUser()); }
void SeaBattleTracker::forgetAccount() { stop(); }

// May be called again: a later call can still bring the user's id, but doesn't scan once more. A
// null id leaves the known one.
void SeaBattleTracker::start(std::optional<qint64> myUserId)
{
    if (myUserId)
        m_myUserId = myUserId;
    if (!std::exchange(m_isStarted, true))
        inBackground(applyMine());
}

// The turn moves on before the sets are cleared. A refresh that is still waiting then returns
// without touching them, so they have to be emptied here, or its game would count as being read
// for ever.
void SeaBattleTracker::stop()
{
    m_isStarted = false;
    m_accounts.next();                      // what is still on its way tells of the account that was left
    m_askedOnce.clear();
    m_refreshing.clear();
    m_outdated.clear();
    setGames({});
    for (const qint64 chatId : m_liveByChat.keys())
        setLive(chatId, std::nullopt);
}

void SeaBattleTracker::onGameEvent(const GameEvent &event)
{
    if (!m_isStarted)
        return;
    const bool isOthers = event.gameId && !myGame(*event.gameId);
    const bool playsThere = std::ranges::any_of(m_games, [&](const TrackedGame &game) { return game.chatId == event.chatId; });
    // For the user's game 9 in chat 4, an event about game 9 only reads that game. One about an
    // unknown game 10 there ends refreshGame() at once, and checkChat(4) finds out what is
    // running. An event without a game reads all known games, and the chat as well if the user has
    // none there.
    inBackground(event.gameId ? refreshGame(*event.gameId) : refreshCurrent());
    if (event.chatId && (isOthers || !playsThere))
        inBackground(checkChat(*event.chatId));
}

QCoro::Task<> SeaBattleTracker::recheck()
{
    if (!m_isStarted)
        co_return;
    // Known games are read first; the full scan, which can find new ones, follows at most once in
    // 60 seconds. After a scan at 100 s, a reconnection at 130 s skips it and one at 165 s scans
    // again.
    const Turn account = m_accounts.current();
    co_await refreshCurrent();
    const milliseconds now = Clock::current().elapsed();
    if (!account.isCurrent() || (m_lastFullScan && now - *m_lastFullScan < fullScanPause))
        co_return;
    // Set before the request, so that a second recheck during the wait doesn't scan as well.
    m_lastFullScan = now;
    co_await applyMine();
}

QCoro::Task<> SeaBattleTracker::applyMine()
{
    const Turn account = m_accounts.current();
    // This request covers many chats and raises no epoch; it compares with those from when it was
    // sent. If a chat stood at 3 and an event has raised it to 4, the list's word on that chat is
    // skipped. A chat without requests has 0 both times.
    const QHash<qint64, int> epochs = m_chatEpochs;
    try {
        const QList<QJsonObject> games = co_await m_service.myGames();
        if (!account.isCurrent())
            co_return;
        for (const QJsonObject &game : games) {
            const auto chatId = number(game["chat_id"]);
            if (chatId && isLatest(*chatId, epochs.value(*chatId)))
                apply(game, chatId);
        }
    } catch (const std::exception &error) {
        logFailure(error);
    }
}

QCoro::Task<> SeaBattleTracker::checkChat(qint64 chatId)
{
    const Turn account = m_accounts.current();
    const int epoch = bumpEpoch(chatId);
    try {
        const std::optional<QJsonObject> game = co_await m_service.activeGameForChat(chatId);
        if (!account.isCurrent() || !isLatest(chatId, epoch))
            co_return;
        // An answer without a game clears the chat in both views. A failure changes nothing.
        if (game)
            apply(*game, chatId);
        else
            forgetGamesOf(chatId);
    } catch (const std::exception &error) {
        logFailure(error);
    }
}

void SeaBattleTracker::leaveChat(qint64 chatId)
{
    bumpEpoch(chatId);                      // what is still on its way was asked for before
    forgetGamesOf(chatId);
}

void SeaBattleTracker::forgetGamesOf(qint64 chatId)
{
    setLive(chatId, std::nullopt);
    removeGames([chatId](const TrackedGame &mine) { return mine.chatId == chatId; });
}

QCoro::Task<> SeaBattleTracker::refreshCurrent()
{
    // Tasks run as soon as they are made, so the reads go out together and are then awaited in
    // turn. The list is copied because answers replace it.
    std::vector<QCoro::Task<>> reads;
    for (const TrackedGame &game : QList(m_games))
        reads.push_back(refreshGame(game.id));
    for (QCoro::Task<> &read : reads)
        co_await read;
}

// One request a game at a time. A move that is told meanwhile may be missing in its answer: then another one follows.
QCoro::Task<> SeaBattleTracker::refreshGame(qint64 gameId)
{
    if (m_refreshing.contains(gameId)) {
        m_outdated.insert(gameId);
        co_return;
    }
    const Turn account = m_accounts.current();
    // The game is looked up anew in each round, since the answer may have removed it. Three calls
    // during one read lead to one more read, not three.
    while (const std::optional<TrackedGame> game = myGame(gameId)) {
        m_refreshing.insert(gameId);
        co_await readAgain(gameId, game->chatId);
        if (!account.isCurrent())
            co_return;
        m_refreshing.remove(gameId);
        if (!m_outdated.remove(gameId))
            break;
    }
}

QCoro::Task<> SeaBattleTracker::readAgain(qint64 gameId, qint64 chatId)
{
    const Turn account = m_accounts.current();
    const int epoch = bumpEpoch(chatId);
    try {
        QJsonObject game = gameAnswer::game(co_await m_service.getState(gameId));
        if (!account.isCurrent() || !isLatest(chatId, epoch))
            co_return;
        // apply() drops an answer without an id.
        if (!json::has(game, "id"))
            game["id"] = gameId;
        apply(game, chatId);
    } catch (const ApiException &error) {
        logFailure(error);
        // A 404 means that the game is gone, unless a newer request about the chat is under way.
        // After other failures what was known stays.
        if (error.status == 404 && account.isCurrent() && isLatest(chatId, epoch))
            forget(gameId, chatId);
    } catch (const std::exception &error) {
        logFailure(error);
    }
}

void SeaBattleTracker::apply(const QJsonObject &answer, std::optional<qint64> fallbackChatId)
{
    const auto id = number(answer["id"]);
    // The chat that the answer names goes before the one that was asked about.
    const auto chatId = number(answer["chat_id"]) ? number(answer["chat_id"]) : fallbackChatId;
    if (!id || !chatId)
        return;
    const TrackedGame game = read(answer, *id, *chatId);
    if (gameAnswer::isOver(game.status))
        return forget(game.id, game.chatId);

    // The chat's running game is kept whoever plays it. It leaves the user's own list only if the
    // players are named and the user isn't among them; an empty list of players proves nothing.
    setLive(game.chatId, game);
    if (m_myUserId && !game.playerIds.isEmpty() && !game.playerIds.contains(*m_myUserId))
        return removeGames([&](const TrackedGame &mine) { return mine.id == game.id; });

    // Worked out before setGames(), after which myGame() would find the game.
    const bool needsPlayers = !game.isActive() && playersOf(answer).isEmpty() && !myGame(game.id);
    QList<TrackedGame> games = m_games;
    // The user has one game in a chat here: if chat 4 held game 9 and game 12 is told, 9 goes.
    games.removeIf([&](const TrackedGame &other) { return other.id == game.id || other.chatId == game.chatId; });
    setGames(games << game);
    if (needsPlayers && !m_askedOnce.contains(game.id)) {
        // Asked once for each game, or an answer that again lacks the players could start an
        // endless row of requests. It comes after setGames(), because refreshGame() ignores games
        // that aren't in the list.
        m_askedOnce.insert(game.id);
        inBackground(refreshGame(game.id));
    }
    DebugLogService::general(QStringLiteral("[SeaBattle] tracker: game=%1 chat=%2 status=%4 (мои партии: %3)")
                                 .arg(game.id).arg(game.chatId).arg(m_games.size()).arg(game.status));
}

// What a short answer leaves out stays as it was known.
TrackedGame SeaBattleTracker::read(const QJsonObject &answer, qint64 id, qint64 chatId) const
{
    const TrackedGame earlier = myGame(id).value_or(TrackedGame());
    const TrackedGame live = m_liveByChat.value(chatId);
    const QList<QJsonObject> players = playersOf(answer);

    TrackedGame game{.id = id, .chatId = chatId};
    game.status = answer["status"].toString(game.status);
    // A type left out is taken from the chat's running game if that is the same game, and
    // otherwise from the user's list.
    game.type = answer["type"].toString(live.id == id && !live.type.isNull() ? live.type : earlier.type);
    game.currentTurnUserId = number(answer["current_turn_user_id"]);
    game.turnSince = turnStartOf(answer);
    for (const QJsonObject &player : players) {
        if (const auto userId = number(player["user_id"]))
            game.playerIds << *userId;
    }
    const auto me = std::ranges::find_if(players, [this](const QJsonObject &player) {
        return m_myUserId && number(player["user_id"]) == m_myUserId;
    });
    const bool hasToAccept = me != players.end() && !json::isTrue((*me)["accepted"], true);
    // Without players the earlier mark stays; with them, the user's own entry decides. An active
    // game is no invitation.
    game.invitedPending = !game.isActive() && (players.isEmpty() ? earlier.invitedPending : hasToAccept);
    return game;
}

void SeaBattleTracker::forget(qint64 gameId, qint64 chatId)
{
    // The chat may have a newer running game by now, which has to stay.
    if (m_liveByChat.value(chatId).id == gameId)
        setLive(chatId, std::nullopt);
    removeGames([gameId](const TrackedGame &game) { return game.id == gameId; });
}

void SeaBattleTracker::removeGames(const std::function<bool(const TrackedGame &)> &isGone)
{
    QList<TrackedGame> games = m_games;
    games.removeIf(isGone);
    setGames(games);
}

int SeaBattleTracker::rank(const TrackedGame &game) const
{
    if (game.isActive())
        return game.isTurnOf(m_myUserId) ? 0 : 1;
    return game.invitedPending ? 2 : 3;
}

void SeaBattleTracker::setGames(QList<TrackedGame> games)
{
    // Lower ranks come first, and higher ids within a rank: game 7 with the user's move, then 9
    // and 5 with another's. topGame() relies on this order.
    std::ranges::sort(games, {}, [this](const TrackedGame &game) { return std::pair(rank(game), -game.id); });
    if (games == m_games)
        return;
    m_games = games;
    emit gamesChanged();
}

void SeaBattleTracker::setLive(qint64 chatId, const std::optional<TrackedGame> &game)
{
    const auto before = m_liveByChat.constFind(chatId);
    // Without an entry, null is no change; with one, null differs from it and removes it.
    if (before == m_liveByChat.cend() ? !game : game == *before)
        return;
    if (game)
        m_liveByChat.insert(chatId, *game);
    else
        m_liveByChat.remove(chatId);
    emit liveChanged(chatId);
}
