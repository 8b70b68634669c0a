/*
 * Turns a battle view into the texts and flags shown around the board, without keeping any state.
 * The banner and the fire text are each chosen by the first test that fits, so the order of the
 * tests matters.
 */
#include "battle_look.h"

#include "texts/interface_text.h"

namespace {

QString bannerOf(const BattleView &view, const BattleLook::NameOf &nameOf)
{
    const BattleState &state = view.state;
    // winnerId is tested for a value first, because two empty ids compare equal and a viewer
    // without an id would be told of a win.
    if (state.isFinished() && state.winnerId && state.winnerId == view.myId)
        return fixedText<"battleWon">();
    if (state.isFinished())
        return fixedText<"battleWonBy">().arg(state.winnerId ? nameOf(*state.winnerId) : QStringLiteral("?"));
    if (state.isCancelled())
        return fixedText<"gameCancelled">();
    if (view.isMyTurn())
        return fixedText<"battleYourMove">();
    if (state.isActive())
        return fixedText<"battleMoveOf">().arg(state.currentTurnUserId ? nameOf(*state.currentTurnUserId) : QStringLiteral("…"));
    return state.player(view.myId) ? fixedText<"battleAwaitsFleets">() : fixedText<"battleWatchesFleets">();
}

QString fireTextOf(const BattleView &view)
{
    if (!view.state.isActive())
        return {};
    if (!view.state.player(view.myId))
        return fixedText<"battleSpectator">();
    // Past this point the viewer is a player whose turn it is, so only the choice of a cell is
    // left to ask for.
    if (!view.isMyTurn())
        return fixedText<"battleNotYourMove">();
    return view.selected ? fixedText<"battleFire">() : fixedText<"battleChooseCell">();
}

} // namespace

BattleLook BattleLook::of(const BattleView &view, const NameOf &nameOf)
{
    const BattlePlayer *me = view.state.player(view.myId);
    BattleLook look;
    look.isLoaded = true;
    look.banner = bannerOf(view, nameOf);
    // Green also marks a finished battle that the viewer has lost.
    look.isBannerGreen = view.state.isFinished() || view.isMyTurn();
    for (const BattlePlayer &player : view.state.players)
        look.legend << QVariantMap{{QStringLiteral("name"), nameOf(player.userId)}, {QStringLiteral("isAlive"), player.alive}};
    look.fireText = fireTextOf(view);
    look.canFire = view.isMyTurn() && view.selected;
    look.isPlayer = me;
    // A player who is out stays a player, but has nothing left to surrender.
    look.canSurrender = me && me->alive && view.state.isActive();
    return look;
}
