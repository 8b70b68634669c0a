/*
 * Turns a game state into the texts and values to be shown: lines about the bag, the turn, the
 * gathering and the end, and maps that describe players. Every method is const and works its
 * answer out afresh, so nothing here needs updating when the state changes. Names of other players
 * go through nameOf(), where the caller chooses the fallback that suits its sentence.
 */
#include "erudit_scene.h"

#include "erudit_rules.h"
#include "texts/interface_text.h"
#include "utils/dead_media_urls.h"
#include "utils/graphemes.h"
#include "utils/plural.h"

namespace {
QString lettersLabel(int count)
{
    return russianPlural(count, fixedText<"eruditLettersOne">(), fixedText<"eruditLettersFew">(), fixedText<"eruditLettersMany">()).arg(count);
}

QVariantMap looksOf(const EruditPlayer &player, const QString &name)
{
    return {{"name", name}, {"score", player.score}, {"isRobot", player.isRobot()},
            {"avatarUrl", player.isRobot() ? QString() : DeadMediaUrls::avatarUrl(player.avatarUrl)}};
}
}

// True while the game waits for this user's own consent; someone who isn't among the players is
// never awaited.
bool EruditScene::isAwaited() const
{
    const EruditPlayer *me = state.player(myUserId);
    return isGathering() && !isSpectator() && me && !me->accepted;
}

// The bag must hold a full rack, however few letters are to be exchanged: with 6 left even one
// can't be. exchangeNote() keeps to the same limit.
bool EruditScene::canExchange() const
{
    return canAct() && state.bagCount >= eruditRackSize;
}

// Changes with the game, the number of tiles on the board or the rack, including the order of its
// letters. The demo starts as "-1|9|ОТЛИЧН*".
QString EruditScene::position() const
{
    return QStringLiteral("%1|%2|%3").arg(state.id).arg(state.board.size()).arg(state.rack.join(QString()));
}

QString EruditScene::nameOf(std::optional<qint64> userId, const QString &fallback) const
{
    const EruditPlayer *player = state.player(userId);
    if (!player)
        return fallback;
    // The user's nickname for a player wins over the player's own name, unless it is blank.
    const QString nickname = nicknames.value(player->userId).trimmed();
    return !nickname.isEmpty() ? nickname : !player->name.isEmpty() ? player->name : fallback;
}

int EruditScene::turnIndex() const
{
    const EruditPlayer *player = isFinished() ? nullptr : state.player(state.currentTurnUserId);
    // The difference of pointers is an index because the player found lies in this very list.
    return player ? int(player - state.players.constData()) : -1;
}

QVariantMap EruditScene::chip(int index) const
{
    // An index out of range gives a default player instead of failing.
    const EruditPlayer player = state.players.value(index);
    // The user's own name is shown in full and without nicknames; others are shortened to fit.
    if (player.userId == myUserId)
        return looksOf(player, player.name.isEmpty() ? fixedText<"eruditMe">() : player.name);
    return looksOf(player, graphemes::shortened(nameOf(player.userId, fixedText<"eruditPlayer">()), 9, 8));
}

QString EruditScene::columnTitle(int index) const
{
    const qint64 userId = state.players.value(index).userId;
    return userId == myUserId ? fixedText<"eruditMyColumn">() : nameOf(userId, fixedText<"eruditSomebody">()).toLower();
}

QString EruditScene::bagLine() const
{
    if (isGathering())
        return {};
    // The demo mark follows either text, also that of an empty bag.
    const QString left = state.bagCount < 1 ? fixedText<"eruditBagEmpty">() : lettersLeft();
    return isDemo ? left + fixedText<"eruditDemoMark">() : left;
}

QString EruditScene::lettersLeft() const
{
    return fixedText<"eruditBagLeft">().arg(lettersLabel(state.bagCount));
}

QString EruditScene::turnBanner() const
{
    if (isFinished() || !state.currentTurnUserId)
        return {};
    if (isMyTurn())
        return fixedText<"eruditMyTurn">();
    return fixedText<"eruditTurnOf">().arg(nameOf(state.currentTurnUserId, fixedText<"eruditOpponent">()));
}

QString EruditScene::gatheringLine() const
{
    // Shows how many have accepted out of all players.
    return fixedText<"eruditGathering">().arg(std::ranges::count(state.players, true, &EruditPlayer::accepted)).arg(playerCount());
}

QString EruditScene::awaitedLine() const
{
    QStringList names;
    for (const EruditPlayer &player : state.players) {
        // The user is left out, so an empty list means that all others have accepted, even if the
        // user hasn't.
        if (!player.accepted && player.userId != myUserId)
            names.append(nameOf(player.userId, fixedText<"eruditSomebody">()));
    }
    return names.isEmpty() ? fixedText<"eruditDealtSoon">() : fixedText<"eruditAwaited">().arg(names.join(u", "));
}

QString EruditScene::spectatorLine() const
{
    if (isFinished())
        return fixedText<"eruditOver">();
    if (isGathering())
        return gatheringLine();
    return fixedText<"eruditWatching">().arg(nameOf(state.currentTurnUserId, fixedText<"eruditSomebody">()));
}

QString EruditScene::balanceLine() const
{
    return coins() ? fixedText<"eruditBalance">().arg(*coins()) : QString();
}

QString EruditScene::exchangeNote() const
{
    // Too few letters comes before the price, as there is no exchange to pay for.
    if (state.bagCount < eruditRackSize)
        return fixedText<"eruditBagLow">();
    const QString letters = lettersLabel(state.bagCount);
    return state.coins ? fixedText<"eruditExchangePrice">().arg(letters) : letters;
}

QString EruditScene::outcome() const
{
    // A winner who isn't among the players is treated like none.
    if (!state.player(state.winnerId))
        return fixedText<"eruditOver">();
    if (state.winnerId == myUserId)
        return fixedText<"eruditVictory">();
    return fixedText<"eruditWonBy">().arg(nameOf(state.winnerId, fixedText<"eruditOpponent">()));
}

QString EruditScene::finaleTitle() const
{
    // Comes first, because a cancelled game has no result, whatever its scores say.
    if (state.status == u"cancelled")
        return fixedText<"gameCancelled">();
    if (state.winnerId == myUserId)
        return fixedText<"eruditVictory">();
    // Who watches has no score of their own: to them a game without a winner is a draw.
    const EruditPlayer *me = state.player(myUserId);
    // Counts who has more points than the user; for someone watching it is 0.
    const auto ahead = std::ranges::count_if(state.players, [me](const EruditPlayer &other) { return me && other.score > me->score; });
    if (!state.winnerId && ahead == 0)
        return fixedText<"eruditDraw">();
    // Who gave up while in the lead hasn't come first.
    if (playerCount() < 3 || isSpectator() || ahead == 0)
        return fixedText<"eruditWonBy">().arg(nameOf(state.winnerId, fixedText<"eruditOpponent">()));
    // Equal scores share a place: with 90, 70 and 70 both of the latter are second.
    return fixedText<"eruditPlace">().arg(ahead + 1);
}

QString EruditScene::rewardLine() const
{
    if (!coins())
        return {};
    // Only a game with a winner rewards, and only those who played: 100 for winning, 30 otherwise.
    // Without a reward the balance is still shown.
    const bool isRewarded = state.winnerId && state.player(myUserId);
    const QString reward = !isRewarded ? QString() : state.winnerId == myUserId ? QStringLiteral("+100") : QStringLiteral("+30");
    return fixedText<"eruditReward">().arg(reward, QString::number(*coins()));
}

QVariantMap EruditScene::medallion(int place) const
{
    // Sorts a copy, since chip() and turnIndex() count on the order in the state. Players with
    // equal scores keep that order among themselves.
    QList<EruditPlayer> byScore = state.players;
    std::ranges::stable_sort(byScore, std::greater(), &EruditPlayer::score);
    const EruditPlayer player = byScore.value(place);
    const bool isMe = player.userId == myUserId;
    QVariantMap looks = looksOf(player, isMe ? fixedText<"eruditMeAtEnd">() : nameOf(player.userId, fixedText<"eruditPlayer">()));
    looks.insert("isWinner", player.userId == state.winnerId);
    // Two players get no medals, and neither does anyone after the third place.
    looks.insert("medal", playerCount() > 2 ? QStringList{"🥇", "🥈", "🥉"}.value(place) : QString());
    return looks;
}
