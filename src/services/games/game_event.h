#pragma once

#include "game_answer.h"

// What a socket event says of a game: only where to look again.
struct GameEvent
{
    std::optional<qint64> gameId;
    std::optional<qint64> chatId;

    static GameEvent fromJson(const QJsonObject &event)
    {
        const auto read = [&](const char *key, const char *keyInGame) {
            const auto id = gameAnswer::number(event[QLatin1String(key)]);
            return id ? id : gameAnswer::number(event["game"][QLatin1String(keyInGame)]);
        };
        return {read("game_id", "id"), read("chat_id", "chat_id")};
    }

    bool concerns(qint64 id) const { return !gameId || *gameId == id; }     // one that names no game may mean any
};
