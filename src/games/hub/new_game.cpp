/*
 * Lets the user choose opponents, asks the service of the chosen type for a game and opens the
 * result. After the wait each outcome is used only if the turn taken at the start is still
 * current. A failure shows an error for five seconds and allows another try.
 */
#include "new_game.h"

#include "creation_refusal.h"
#include "game_entries.h"
#include "services/games/erudit_service.h"
#include "services/games/sea_battle_service.h"
#include "services/transport/api_exception.h"
#include "texts/interface_text.h"
#include "utils/background.h"

void NewGame::componentComplete()
{
    QList<GameRow> rows;
    const ChatPtr listed = chat();
    // A chat that isn't listed gives an empty list of members.
    for (const User &member : listed ? listed->members : QList<User>()) {
        if (member.id != games().myUserId())
            rows << GameRow{member.id, member.name, member.fullAvatarUrl()};
    }
    m_members.show(rows);
}

void NewGame::toggle(qint64 userId)
{
    // Removal is tried first, so a chosen person can be dropped even when three are chosen; a
    // fourth is ignored.
    if (!m_chosen.removeOne(userId) && !isFull())
        m_chosen << userId;
    emit changed();
}

void NewGame::create(bool vsBot)
{
    if (!m_isCreating && (vsBot || !m_chosen.isEmpty()))
        inBackground(createGame(vsBot));
}

QCoro::Task<> NewGame::createGame(bool vsBot)
{
    const Turn shown = life();
    // Copied before the wait, because QML can change the setting while the request runs, and the
    // placement must match what was sent.
    const bool neutralShips = m_neutralShips;               // as the service is told
    m_isCreating = true;
    emit changed();
    try {
        const QJsonObject answer = co_await ask(vsBot);
        // m_isCreating stays true after success, so create() does nothing more while the sheet
        // goes away.
        if (shown.isCurrent())
            open(gameAnswer::createdId(answer), neutralShips);
    } catch (const ApiException &refusal) {
        if (shown.isCurrent())
            takeRefusal(refusal);
    } catch (const std::exception &error) {
        logFailure("game not created", error);
        if (shown.isCurrent())
            showError(m_isErudit ? fixedText<"newGameEruditFailed">() : fixedText<"newGameSeaFailed">());
    }
}

QCoro::Task<QJsonObject> NewGame::ask(bool vsBot)
{
    // The user comes first: with the user 1 and the chosen 5 and 7, the list is 1, 5, 7. Against
    // the bot the choice is left out.
    QList<qint64> invited = vsBot ? QList<qint64>() : m_chosen;
    if (const std::optional<qint64> me = games().myUserId())
        invited.prepend(*me);
    return m_isErudit ? games().erudit.createGame(chatId(), invited, vsBot) : games().seaBattle.createGame(chatId(), invited, m_neutralShips);
}

void NewGame::open(std::optional<qint64> gameId, bool neutralShips)
{
    GameEntries &entries = GameEntries::of(*qmlEngine(this));
    emit done();
    // The placement opens even without an id, with 0 in its place. Erudit needs both the id and a
    // known user, else nothing follows done().
    if (!m_isErudit)
        entries.showPlacement(chatId(), gameId.value_or(0), 0, neutralShips);
    else if (gameId && games().myUserId())
        entries.showErudit(chatId(), *gameId);
}

void NewGame::takeRefusal(const ApiException &refusal)
{
    // For sea battle a 404 isn't an error to the user: the placement opens without a game, with
    // neutral ships.
    if (!m_isErudit && refusal.status == 404) {
        tell(fixedText<"newGameNotServed">());
        return open(std::nullopt, true);
    }
    const QString conflict = human409(refusal.status, refusal.message);
    const QString reason = QString::fromUtf8(refusal.what());
    if (!conflict.isNull())
        showError(conflict);
    else
        showError(m_isErudit ? reason : fixedText<"newGameSeaRefused">().arg(reason));
}

void NewGame::showError(const QString &text)
{
    m_isCreating = false;
    m_error = text;
    m_errorTimer.start(std::chrono::seconds(5), [this] {
        m_error.clear();
        emit changed();
    });
    emit changed();
}
