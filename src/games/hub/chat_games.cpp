#include "chat_games.h"

#include "game_entries.h"
#include "services/games/game_answer.h"
#include "services/games/sea_battle_service.h"
#include "services/transport/api_exception.h"
#include "texts/interface_text.h"
#include "utils/background.h"
#include "utils/clock.h"
#include "utils/json.h"

using namespace Qt::StringLiterals;

namespace {

QVariantMap card(const QString &description, const QString &button)
{
    return {{u"description"_s, description}, {u"button"_s, button}};
}

} // namespace

QString startedLabel(const QJsonValue &createdAt)
{
    const std::optional<QDateTime> moment = json::time(createdAt);
    if (!moment)
        return {};
    const QDateTime start = moment->toLocalTime();
    const QString time = start.toString(u"HH:mm");
    if (start.date() == Clock::current().now().date())
        return fixedText<"gameStartedToday">().arg(time);
    return fixedText<"gameStartedOn">().arg(start.toString(u"dd.MM"), time);
}

QString statusLabel(const std::optional<BattleState> &battle, const ChatPtr &chat, std::optional<qint64> myUserId)
{
    if (!battle)
        return fixedText<"gameInProgress">();
    const auto nameOf = [&](qint64 userId) {
        return userId == myUserId ? fixedText<"gameYouInLine">() : memberName(chat, userId, fixedText<"gamePlayerInLine">());
    };
    if (battle->isTurnOf(myUserId))
        return fixedText<"gameBattleYourMove">();
    if (battle->isActive())
        return battle->currentTurnUserId ? fixedText<"gameBattleMoveOf">().arg(nameOf(*battle->currentTurnUserId)) : fixedText<"gameBattleRuns">();

    QStringList invited, placing;
    for (const BattlePlayer &player : battle->players) {
        if (!player.accepted)
            invited << nameOf(player.userId);
        if (!player.ready)
            placing << nameOf(player.userId);
    }
    if (!invited.isEmpty())
        return fixedText<"gameAwaitsConsent">().arg(invited.join(u", "));
    return placing.isEmpty() ? fixedText<"gameAboutToBegin">() : fixedText<"gameAwaitsFleets">().arg(placing.join(u", "));
}

void ChatGames::componentComplete()
{
    inBackground(loadLiveGame());
}

// The list tells less of a game than the game itself: when that can't be read, the summary stands.
QCoro::Task<> ChatGames::loadLiveGame()
{
    const Turn shown = life();
    SeaBattleService &service = games().seaBattle;
    std::optional<QJsonObject> game;
    std::optional<BattleState> battle;
    try {
        const std::optional<QJsonObject> summary = co_await service.activeGameForChat(chatId());
        game = summary.value_or(QJsonObject());
        if (const auto id = gameAnswer::number(game->value("id")); id && shown.isCurrent()) {
            const QJsonObject answer = co_await service.getState(*id);
            battle = BattleState::fromJson(answer);
            game = gameAnswer::game(answer);
            if (!json::has(*game, "id"))
                game->insert("id", *id);
        }
    } catch (const std::exception &error) {
        logFailure("game of the chat not read", error);
    }
    if (!shown.isCurrent())
        co_return;
    if (game) {
        m_game = *game;
        m_battle = battle;
    }
    m_isLoaded = true;
    emit changed();
}

std::optional<qint64> ChatGames::gameId() const
{
    return gameAnswer::number(m_game["id"]);
}

bool ChatGames::runs(QLatin1String type) const
{
    return gameId() && gameAnswer::type(m_game) == type;
}

QVariantMap ChatGames::seaCard() const
{
    if (runs(gameAnswer::erudit))
        return card(fixedText<"gameEruditInTheWay">(), fixedText<"gameToErudit">());
    if (!runs(gameAnswer::seaBattle))
        return card(fixedText<"gameSeaAbout">(), fixedText<"gameCreate">());
    const QString started = startedLabel(m_game["created_at"]);
    const QString status = statusLabel(m_battle, chat(), games().myUserId());
    return card(started.isEmpty() ? status : started + u'\n' + status, fixedText<"gameOpen">());
}

QVariantMap ChatGames::eruditCard() const
{
    if (runs(gameAnswer::erudit))
        return card(fixedText<"gameEruditRuns">(), fixedText<"gameOpen">());
    if (runs(gameAnswer::seaBattle))
        return card(fixedText<"gameSeaInTheWay">(), fixedText<"gameToSea">());
    return card(fixedText<"gameEruditAbout">(), fixedText<"gameCreate">());
}

bool ChatGames::canCancel() const
{
    const auto creator = gameAnswer::number(m_game["creator_id"]);
    return gameId() && m_game["status"].toString(m_battle ? m_battle->status : QString()) != u"active"
        && creator && creator == games().myUserId();
}

void ChatGames::play(bool wantsErudit)
{
    GameEntries &entries = GameEntries::of(*qmlEngine(this));
    if (runs(gameAnswer::seaBattle))
        entries.openSeaBattle(chatId(), *gameId());
    else if (runs(gameAnswer::erudit))
        entries.openErudit(chatId(), *gameId());
    else if (wantsErudit)
        entries.showEruditCreateSheet(chatId());
    else
        entries.showSeaBattleCreateSheet(chatId());
}

void ChatGames::cancel()
{
    if (canCancel())
        inBackground(cancelGame(*gameId()));
}

QCoro::Task<> ChatGames::cancelGame(qint64 gameId)
{
    const Turn shown = life();
    std::optional<QString> failure;
    try {
        co_await games().seaBattle.cancel(gameId);
    } catch (const ApiException &refusal) {
        failure = QString::fromUtf8(refusal.what());
    } catch (const std::exception &error) {
        logFailure("game not cancelled", error);
        failure = fixedText<"gameNotCancelled">();
    }
    if (!shown.isCurrent())
        co_return;
    if (failure)
        co_return tellFailure(*failure);
    tell(fixedText<"gameCancelled">());
    co_await loadLiveGame();
}
