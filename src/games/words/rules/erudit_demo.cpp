/*
 * Builds a made-up two-player game and applies the user's moves to it locally, working on a copy
 * of the state that it hands back.
 */
#include "erudit_demo.h"

#include "texts/interface_text.h"

EruditState demoState(qint64 chatId, qint64 myUserId)
{
    // The two ids must differ, since players are told apart by them: user 2 plays against 1,
    // anyone else against 2.
    const qint64 robot = myUserId == 2 ? 1 : 2;
    return {
        .id = -1,
        .chatId = chatId,
        .currentTurnUserId = myUserId,
        .players = {{.userId = myUserId, .joinOrder = 0, .accepted = true, .score = 42, .rackCount = 7, .name = fixedText<"eruditMe">()},
                    {.userId = robot, .joinOrder = 1, .accepted = true, .score = 57, .rackCount = 7, .name = fixedText<"eruditRobot">()}},
        .board = {{5, 3, "К"}, {5, 4, "О"}, {5, 5, "Л"}, {5, 6, "Т"}, {5, 7, "А"}, {3, 5, "М"}, {4, 5, "О"}, {6, 5, "Л"}, {7, 5, "Ь"}},
        .rack = {"О", "Т", "Л", "И", "Ч", "Н", "*"},
        .bagCount = 71,
        .lastMoveWords = {{"МЕЛЬ", 9}},
        .lastMoveUserId = robot,
        .boardSize = 11,
    };
}

EruditState demoApply(EruditState state, const EruditTiles &played, const QStringList &rackLeft)
{
    state.board += played;
    state.rack = rackLeft;
    // Never below zero: five tiles played with 3 left leave 0, not -2.
    state.bagCount = std::max(0, state.bagCount - int(played.size()));
    return state;
}
