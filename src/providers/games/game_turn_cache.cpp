#include "game_turn_cache.h"

#include "services/games/sea_battle_service.h"
#include "utils/background.h"

namespace {
constexpr std::chrono::seconds freshness(30);
}

std::optional<qint64> GameTurnCache::turnFor(qint64 gameId)
{
    const Entry entry = m_turns.value(gameId);
    const bool isFresh = m_turns.contains(gameId) && Clock::current().elapsed() - entry.fetchedAt <= freshness;
    if (!isFresh && !m_inFlight.contains(gameId))
        inBackground(fetch(gameId));
    return entry.userId;
}

QCoro::Task<> GameTurnCache::fetch(qint64 gameId)
{
    const Turn account = m_accounts.current();
    m_inFlight.insert(gameId);
    std::optional<QJsonObject> game;
    try {
        game = gameAnswer::game(co_await m_service.getState(gameId));
    } catch (const std::exception &error) {
        DebugLogService::general(QStringLiteral("[SeaBattle] turn of game %1 unknown: ").arg(gameId) + QString::fromUtf8(error.what()));
    }
    if (!account.isCurrent())
        co_return;
    m_inFlight.remove(gameId);
    const bool isOvertaken = m_overtaken.remove(gameId);
    if (!isOvertaken)
        m_turns.insert(gameId, {game ? gameAnswer::number(game->value("current_turn_user_id")) : std::nullopt, Clock::current().elapsed()});
    if (game || isOvertaken)                            // telling of a failure would only make them ask again
        emit changed();
}

void GameTurnCache::onGameEvent(const GameEvent &event)
{
    if (!event.gameId)
        return;
    m_turns.remove(*event.gameId);
    if (m_inFlight.contains(*event.gameId))
        m_overtaken.insert(*event.gameId);
    emit changed();
}

void GameTurnCache::forgetAccount()
{
    m_accounts.next();
    m_turns.clear();
    m_inFlight.clear();
    m_overtaken.clear();
}
