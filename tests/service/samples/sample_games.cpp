/*
 * Gives the sample users results and two games that have been begun, by playing them through the
 * service as the first user. For that time everyone else is played automatically, and passing time
 * lets their moves happen. At the end both games are released and nobody is played any more. The
 * users and the family chat have to exist beforehand.
 */
#include "sample_games.h"

#include "service/domains/games.h"
#include "service/games/sea_robot.h"
#include "service/games/word_robot.h"

using namespace std::chrono_literals;

namespace standin {

namespace {

void addResults(World &world)
{
    int number = 0;
    for (const auto &[id, user] : world.users) {
        if (++number > 14)
            break;
        // Remainders spread the results: the first user gets 14 and 5. The third, seventh and
        // eleventh have none for the second game.
        world.games->setResults("erudit", id, (number * 11 + 3) % 23, (number * 5) % 13);
        if (number % 4 != 3)
            world.games->setResults("sea_battle", id, (number * 7 + 2) % 17, (number * 3) % 11);
    }
}

const Chat &familyOf(World &world)
{
    return std::ranges::find_if(world.chats, [](const auto &chat) { return chat.second.name == u"Семья"; })->second;
}

void addWordGame(Service &service, Id me, Id partner)
{
    const QJsonObject body{{"type", "erudit"}, {"invited_user_ids", QJsonArray{me, partner}}};
    const QJsonObject created = service.call(me, "POST", QString("/chats/%1/games").arg(service.personalChat(me, partner)), body).object();
    const Id game = created["game"]["id"].toInteger();
    service.passTime(1s);                                   // the partner says yes
    service.with([&](World &world) {
        for (const Id player : {me, partner, me, partner})
            playAsRobot(world.games->wordGame(game), player);
        world.games->leavePlayersFree(game);
    });
}

}

void addSampleGames(Service &service)
{
    Id me = 0, family = 0;
    QJsonArray players;
    service.with([&](World &world) {
        addResults(world);
        me = world.users.begin()->first;
        family = familyOf(world).id;
        for (const auto &[id, member] : familyOf(world).members) {
            if (players.size() < 3)
                players << id;
        }
        // Has to be set before the first game, whose invited partner answers only if played.
        world.games->isPlayed = [me](Id user) { return user != me; };
    });
    // The first of the three players who isn't the user themselves.
    addWordGame(service, me, players[players[0] == me ? 1 : 0].toInteger());

    const QJsonObject created = service.call(me, "POST", QString("/chats/%1/games").arg(family), {{"invited_user_ids", players}}).object();
    const Id game = created["game"]["id"].toInteger();
    const QString path = QString("/games/%1").arg(game);
    const auto waitForMyTurn = [&] {
        // Gives up after a hundred seconds of service time, so that a finished or stuck game can't
        // hang this.
        for (int move = 0; move < 100 && service.call(me, "GET", path).object().value("game")["current_turn_user_id"].toInteger() != me; ++move)
            service.passTime(1s);
    };
    service.call(me, "POST", path + "/placement", {{"ships", anyFleet()}, {"accept_neutral", true}});
    for (int shot = 0; shot < 10; ++shot) {
        waitForMyTurn();
        try {
            // Multiplication and remainder go before the addition, so x stays within 12 to 19 and
            // y within 0 to 6: shot 3 goes to 13, 1. The ten places all differ.
            service.call(me, "POST", path + "/shoot", {{"x", 12 + shot * 3 % 8}, {"y", shot * 5 % 7}});
        } catch (const Refusal &) {
            continue;                                       // somebody else was there first
        }
    }
    waitForMyTurn();
    service.with([&](World &world) {
        world.games->leavePlayersFree(game);
        world.games->isPlayed = [](Id) { return false; };
    });
}

}
