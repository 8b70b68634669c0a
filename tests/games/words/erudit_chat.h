/*
 * Sets up a service with four people in a group and keeps the number of the game being played, so
 * that tests can act for each player by plain requests. invite() or begin() has to come first, as
 * the other calls address that game. Racks are dealt by hand, which makes moves predictable.
 */
#pragma once

#include "erudit_tiles.h"
#include "service/domains/games.h"
#include "service/games/word_game.h"
#include "service/service.h"
#include "utils/json.h"

// A service with a group of four, and the word game in it as the others play it.
struct EruditChat
{
    using Id = standin::Id;

    // The order of these members matters: the service must run before users are added, and the
    // users must exist before the group.
    standin::Service service;
    const QString origin = service.start();
    const Id anna = service.addUser("Анна");
    const Id boris = service.addUser("Борис");
    const Id clara = service.addUser("Клара Фёдоровна");
    const Id denis = service.addUser("Денис");
    const Id chat = service.group("Семья", anna, {boris, clara, denis});
    Id game = 0;

    // The first one invites, and has the first move. Alone, they play the robot.
    void invite(const QList<Id> &players)
    {
        QJsonObject body{{"type", "erudit"}, {"invited_user_ids", json::array(players)}};
        if (players.size() == 1)
            body["vs_bot"] = true;
        game = service.call(players[0], "POST", QString("/chats/%1/games").arg(chat), body).object()["game"].toObject()["id"].toInteger();
    }
    // Leaves the number of the word game as it is.
    void inviteToBattle(const QList<Id> &players)
    {
        service.call(players[0], "POST", QString("/chats/%1/games").arg(chat), {{"invited_user_ids", json::array(players)}});
    }
    void begin(const QList<Id> &players, const QString &annasRack = "КОТИКС*")
    {
        invite(players);
        for (const Id player : players)
            act(player, "accept");
        // Comes after everyone has accepted, replacing whatever rack the start of the game dealt.
        table().deal(anna, annasRack);
    }
    void act(Id player, const QString &route, const QJsonObject &body = {})
    {
        service.call(player, "POST", QString("/games/%1/%2").arg(game).arg(route), body);
    }
    // Deals the player exactly the letters of the move first, a blank as "*", so any word can be
    // laid whatever was in the rack.
    void play(Id player, const EruditTiles &tiles)
    {
        QString rack;
        for (const EruditTile &tile : tiles)
            rack += tile.blank ? "*" : tile.letter;
        table().deal(player, rack);
        act(player, "move", {{"action", "place"}, {"tiles", json::array(tiles)}});
    }
    void pass(Id player) { act(player, "move", {{"action", "pass"}}); }

    standin::WordGame &table()
    {
        return *service.with([this](standin::World &world) { return &world.games->wordGame(game); });
    }
    int coinsOf(Id player) { return service.call(player, "GET", QString("/games/%1").arg(game)).object()["coins"].toInt(); }
};
