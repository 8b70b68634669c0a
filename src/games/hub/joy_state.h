#pragma once

#include "models/chat.h"
#include "models/user_status.h"
#include "providers/games/tracked_game.h"

#include <QtQml/qqmlregistration.h>

namespace JoyState {
Q_NAMESPACE
QML_ELEMENT

// What the small game controller says. The later ones are the more urgent.
enum State {
    Idle,                                   // the game hasn't begun
    Theirs,
    Mine,
    Stale,                                  // the user's move, for more than three hours
};
Q_ENUM_NS(State)
}

JoyState::State hubJoyState(const TrackedGame &game, std::optional<qint64> myUserId);
JoyState::State hubJoyStateAll(const QList<TrackedGame> &games, std::optional<qint64> myUserId);
bool hubHasInvite(const QList<TrackedGame> &games);

// The game that runs in a chat: one of the user's, else one that a member's presence tells of. No function: none does.
using ActiveGameOf = std::function<std::optional<ActiveGame>(qint64 userId)>;
std::optional<ActiveGame> groupActiveGame(const Chat &chat, const QList<TrackedGame> &myGames, const ActiveGameOf &activeGameOf);
