#include "game_entries.h"

#include "game_model.h"
#include "games/sea_battle/rules/battle_state.h"
#include "providers/chat/chat_provider.h"
#include "providers/games/sea_battle_tracker.h"
#include "providers/session_providers.h"
#include "services/games/erudit_service.h"
#include "services/games/sea_battle_service.h"
#include "services/transport/api_exception.h"
#include "texts/interface_text.h"
#include "utils/background.h"
#include "widgets/pages/navigator.h"
#include "widgets/toast/app_toast.h"

using namespace Qt::StringLiterals;

GameEntries::GameEntries(QQmlEngine &engine)
    : QObject(&engine), m_providers(*engineObject<SessionProviders>(&engine)), m_navigator(*engineObject<Navigator>(&engine)),
      m_toast(*engineObject<AppToast>(&engine))
{
    QJSEngine::setObjectOwnership(this, QJSEngine::CppOwnership);
}

GameEntries &GameEntries::of(QQmlEngine &engine)
{
    auto *entries = engine.findChild<GameEntries *>(QString(), Qt::FindDirectChildrenOnly);
    return entries ? *entries : *new GameEntries(engine);
}

// Sheets and pages

void GameEntries::showGamesHub()
{
    m_navigator.showPopup(u"GamesHub"_s);
}

void GameEntries::showGamesSheet(qint64 chatId)
{
    m_navigator.showPopup(u"GamesSheet"_s, {{u"chatId"_s, chatId}});
}

void GameEntries::showSeaBattleCreateSheet(qint64 chatId)
{
    m_navigator.showPopup(u"CreateGameSheet"_s, {{u"chatId"_s, chatId}});
}

void GameEntries::showEruditCreateSheet(qint64 chatId)
{
    m_navigator.showPopup(u"CreateGameSheet"_s, {{u"chatId"_s, chatId}, {u"isErudit"_s, true}});
}

void GameEntries::showPlacement(qint64 chatId, qint64 gameId, int playerIndex, bool neutralShips)
{
    m_openings.next();
    m_navigator.push(u"SeaBattlePlacementScreen"_s,
                     {{u"chatId"_s, chatId}, {u"gameId"_s, gameId}, {u"playerIndex"_s, playerIndex}, {u"neutralShips"_s, neutralShips}});
}

void GameEntries::showErudit(qint64 chatId, qint64 gameId, bool isSpectator)
{
    m_openings.next();
    m_navigator.push(u"EruditScreen"_s, {{u"chatId"_s, chatId}, {u"gameId"_s, gameId},
                                         {u"myUserId"_s, m_providers.games.myUserId().value_or(0)}, {u"spectator"_s, isSpectator}});
}

// Running games

GameEntries::Opening GameEntries::begin(qint64 chatId, qint64 gameId, QObject *host)
{
    return {chatId, gameId, m_openings.next(), m_navigator.view(), m_providers.chat.session().generation.current(), host ? host : this};
}

void GameEntries::openSeaBattle(qint64 chatId, qint64 gameId, QObject *host)
{
    inBackground(enterSeaBattle(begin(chatId, gameId, host)));
}

// At once: the page shows that the game loads.
void GameEntries::openErudit(qint64 chatId, qint64 gameId)
{
    inBackground(accept(gameId));
    showErudit(chatId, gameId);
}

void GameEntries::openTrackedGame(qint64 chatId, qint64 gameId, const QString &type, QObject *host)
{
    inBackground(enterByType(begin(chatId, gameId, host), type));
}

void GameEntries::openGameSpectator(qint64 chatId, qint64 gameId, const QString &type, QObject *host)
{
    if (const std::optional<TrackedGame> mine = m_providers.games.tracker.myGame(gameId))
        openTrackedGame(mine->chatId, gameId, mine->type, host);
    else if (type == gameAnswer::erudit)
        showErudit(chatId, gameId, true);
    else
        m_toast.show(fixedText<"gameNoSeaSpectators">());
}

QCoro::Task<> GameEntries::enterByType(Opening opening, QString type)
{
    try {
        if (type.isEmpty())
            type = gameAnswer::type(gameAnswer::game(co_await m_providers.games.seaBattle.getState(opening.gameId)));
    } catch (const std::exception &error) {
        logFailure("type of the game unknown", error);
    }
    if (!opening.isWanted())
        co_return;
    if (type == gameAnswer::erudit)
        openErudit(opening.chatId, opening.gameId);
    else
        co_await enterSeaBattle(opening);
}

QCoro::Task<> GameEntries::accept(qint64 gameId)
{
    try {
        co_await m_providers.games.erudit.accept(gameId);
    } catch (const std::exception &error) {
        logFailure("accept failed", error);                 // the page tells what is wrong with the game, and asks again
    }
}

QCoro::Task<> GameEntries::enterSeaBattle(Opening opening)
{
    std::optional<BattleState> state;
    try {
        state = BattleState::fromJson(co_await m_providers.games.seaBattle.getState(opening.gameId));
    } catch (const std::exception &error) {
        logFailure("game not opened", error);
    }
    if (!opening.isWanted())
        co_return;
    if (!state)
        co_return m_toast.show(fixedText<"gameNotOpened">(), ToastOptions{.isError = true});

    if (!state->awaitsFleetOf(m_providers.games.myUserId()))
        co_return m_navigator.push(u"SeaBattleBattleScreen"_s, {{u"chatId"_s, opening.chatId}, {u"gameId"_s, opening.gameId}});
    const BattlePlayer *me = state->player(m_providers.games.myUserId());
    bool isIn = true;
    if (!me->accepted)
        isIn = co_await acceptBattle(opening);
    if (isIn && opening.isWanted())
        showPlacement(opening.chatId, opening.gameId, state->indexOf(me->userId), state->neutralShips);
}

QCoro::Task<bool> GameEntries::acceptBattle(Opening opening)
{
    try {
        co_await m_providers.games.seaBattle.accept(opening.gameId);
    } catch (const std::exception &error) {
        logFailure("accept failed", error);
        const auto *refusal = dynamic_cast<const ApiException *>(&error);
        if (!refusal || (refusal->status != 409 && refusal->status != 422))
            co_return true;
        if (opening.isWanted())
            m_toast.show(QString::fromUtf8(refusal->what()), ToastOptions{.isError = true});
        co_return false;
    }
    co_return true;
}
