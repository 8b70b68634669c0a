#include "games.h"

#include "accounts.h"
#include "contacts.h"
#include "presence.h"
#include "service/games/nouns.h"
#include "service/games/sea_robot.h"
#include "service/games/word_robot.h"
#include "service/world/records.h"

using namespace std::chrono_literals;

namespace standin {

Games::Games(World &world)
    : m_world(world)
{
    addShared(world.router);
    addPlaying(world.router);
}

Games::~Games() = default;

void Games::addShared(Router &router)
{
    router.add("GET", "/games/{game}", [this](const Call &call) {
        return QJsonObject{{"game", record(find(call), call.me)}, {"coins", coins(call.me)}};
    });
    router.add("GET", "/games/mine", [this](const Call &call) {
        return list(call.me, [this, me = call.me](const Game &game) {
            const auto chat = m_world.chats.find(game.chat);
            return game.isRunning() && game.table->players().contains(me) && chat != m_world.chats.end() && chat->second.member(me);
        });
    });
    router.add("GET", "/chats/{chat}/games", [this](const Call &call) {
        const Id chat = m_world.chatOf(call).id;
        const QString status = call.query("status");
        return list(call.me, [=](const Game &game) { return game.chat == chat && (status.isEmpty() || game.status == status); });
    });
    router.add("POST", "/chats/{chat}/games", [this](const Call &call) { return create(call); });
    router.add("GET", "/games/leaderboard", [this](const Call &call) { return leaderboard(call); });
    router.add("POST", "/games/{game}/accept", [this](const Call &call) {
        Game &game = find(call);
        if (!game.accepted.contains(call.me) && game.table->players().contains(call.me)) {
            game.accepted << call.me;
            m_byHand << call.me;
            changed(game);
        }
        return Answer();
    });
    router.add("POST", "/games/{game}/surrender", [this](const Call &call) {
        Game &game = find(call);
        if (game.isPreparing()) {
            refuse(game, call.me);
        } else {
            if (auto *words = dynamic_cast<WordGame *>(game.table.get()))
                words->noteSurrender(call.me);
            game.table->leave(call.me);
        }
        changed(game);
        return Answer();
    });
    router.add("POST", "/games/{game}/cancel", [this](const Call &call) {
        Game &game = find(call);
        if (game.creator != call.me || !game.isPreparing())
            throw Refusal(409, "The game has begun");
        game.status = "cancelled";
        changed(game);
        return Answer();
    });
}

void Games::addPlaying(Router &router)
{
    router.add("POST", "/games/{game}/placement", [this](const Call &call) {
        Game &game = find(call);
        if (!game.isPreparing())
            throw Refusal(409, "Флот уже не переставить", {{"code", "game_not_active"}});
        tableOf<SeaBattle>(game).place(call.me, call.body["ships"].toArray(), call.body["accept_neutral"].toBool());
        game.accepted << call.me;
        changed(game);
        return Answer();
    });
    router.add("POST", "/games/{game}/shoot", [this](const Call &call) {
        return once(call, [&]() -> Answer {
            Game &game = find(call);
            const QString result = tableOf<SeaBattle>(game).shoot(call.me, call.body["x"].toInt(-1), call.body["y"].toInt(-1));
            changed(game);
            return QJsonObject{{"result", result}};
        });
    });
    router.add("POST", "/games/{game}/mute", [this](const Call &call) {
        find(call);
        return Answer();
    });
    router.add("POST", "/games/{game}/move", [this](const Call &call) { return once(call, [&] { return playWord(call); }); });
    router.add("POST", "/games/{game}/hint-charge", [this](const Call &call) {
        return once(call, [&]() -> Answer {
            tableOf<WordGame>(find(call)).checkHint(call.me);
            pay(call.me, 30);
            return QJsonObject{{"coins", coins(call.me)}};
        });
    });
    router.add("GET", "/games/{game}/moves", [this](const Call &call) { return tableOf<WordGame>(find(call)).moves(); });
    router.add("POST", "/erudit/word-suggestions", [](const Call &) { return Answer(); });
}

Answer Games::once(const Call &call, const std::function<Answer()> &act)
{
    const QString key = QString::number(call.me) + ' ' + call.key();
    if (call.key().isEmpty())
        return act();
    if (!m_answers.contains(key))
        m_answers[key] = act();
    return m_answers[key];
}

Games::Game &Games::find(const Call &call)
{
    const auto found = m_games.find(call.id("game"));
    if (found == m_games.end())
        throw Refusal(404, "Game not found");
    const Member *member = m_world.chat(found->second.chat).member(call.me);
    if (!member || member->isBlocked)
        throw Refusal(403, "not_a_chat_member");
    return found->second;
}

template<typename Kind>
Kind &Games::tableOf(Game &game)
{
    Kind *table = dynamic_cast<Kind *>(game.table.get());
    if (!table)
        throw Refusal(422, "wrong_game_type");
    return *table;
}

Answer Games::create(const Call &call)
{
    const Chat &chat = m_world.chatOf(call);
    QList<Id> players{call.me};
    for (const QJsonValue id : call.body["invited_user_ids"].toArray()) {
        if (!players.contains(id.toInteger()) && chat.member(id.toInteger()))
            players << id.toInteger();
    }
    const bool isWordGame = call.text("type") == u"erudit";
    const QString type = isWordGame ? "erudit" : "sea_battle";
    if (call.body["vs_bot"].toBool()) {
        if (m_robot == 0)
            m_robot = m_world.accounts->add("Робот", {}, {}).id;
        players << m_robot;
    }
    if (players.size() < 2 || players.size() > 4)
        throw Refusal(422, "A game needs two to four players");
    for (const auto &[id, game] : m_games) {
        if (game.isRunning() && game.chat == chat.id)
            throw Refusal(409, "active_game");
        const bool binds = game.isRunning() && game.bindsPlayers && game.type == type && !isPractice(players)
            && !isPractice(game.table->players());
        for (const Id player : players) {
            if (binds && game.accepted.contains(player) && game.table->isLeft(player))
                throw Refusal(409, "already_in_game");
        }
    }
    m_byHand << call.me;
    Game game;
    game.id = m_world.newId();
    game.chat = chat.id;
    game.creator = call.me;
    game.type = type;
    game.createdAt = game.turnSince = QDateTime::currentDateTimeUtc();
    game.accepted = {call.me, m_robot};
    if (isWordGame)
        game.table = std::make_unique<WordGame>(players, [this](auto &word) { return isNoun(word) && !m_refusedWords.contains(word); });
    else
        game.table = std::make_unique<SeaBattle>(players, call.body["neutral_ships"].toBool(true));
    Game &added = m_games[game.id] = std::move(game);
    changed(added);
    return QJsonObject{{"game", record(added, call.me)}};
}

WordGame &Games::wordGame(Id game)
{
    return tableOf<WordGame>(m_games.at(game));
}

Answer Games::playWord(const Call &call)
{
    Game &game = find(call);
    WordGame &table = tableOf<WordGame>(game);
    const QString action = call.text("action");
    if (action == u"pass") {
        table.pass(call.me);
    } else if (action == u"exchange") {
        if (coins(call.me) < 20)
            throw Refusal(402, "not_enough_coins");
        table.exchange(call.me, call.body["letters"].toVariant().toStringList());
        pay(call.me, 20);
    } else {
        table.play(call.me, readTiles(call.body["tiles"].toArray(), call.me));
    }
    changed(game);
    return QJsonObject{{"game", record(game, call.me)}, {"coins", coins(call.me)}};
}

void Games::pay(Id user, int price)
{
    if (coins(user) < price)
        throw Refusal(402, "not_enough_coins");
    m_coins[user] = coins(user) - price;
}

// There is no game without its creator, nor for one alone.
void Games::refuse(Game &game, Id player)
{
    const QList<Id> &players = game.table->players();
    if (!players.contains(player))
        return;
    if (player == game.creator || players.size() == 2)
        game.status = "cancelled";
    else
        game.table->dismiss(player);
}

void Games::changed(Game &game)
{
    const QList<Id> &players = game.table->players();
    const bool hasAll = std::all_of(players.begin(), players.end(), [&](Id player) { return game.accepted.contains(player); });
    if (game.isPreparing() && hasAll && game.table->isReady()) {
        game.status = "active";
        game.table->begin();
    } else if (game.isPreparing() && hasAll) {
        game.status = "placing";
    } else if (game.status == u"active" && game.table->isOver()) {
        game.status = "finished";
        close(game);
    }
    game.turnSince = QDateTime::currentDateTimeUtc();
    m_world.hub.toChat(m_world.chat(game.chat), "game.updated", {{"game_id", game.id}, {"chat_id", game.chat}});
    for (const Id player : players)
        m_world.presence->refresh(player);
    if (game.isRunning())
        m_world.deadlines.after(1s, [this, id = game.id] { letOthersPlay(id); });
}

void Games::letOthersPlay(Id id)
{
    Game &game = m_games.at(id);
    if (!m_world.chats.contains(game.chat))
        return;                                             // deleted meanwhile
    auto *words = dynamic_cast<WordGame *>(game.table.get());
    auto *battle = dynamic_cast<SeaBattle *>(game.table.get());
    for (const Id player : game.table->players()) {
        if (!game.isRunning() || (player != m_robot && !isPlayed(player)))
            continue;
        const bool isMissing = !game.accepted.contains(player) || (battle && !battle->isPlaced(player));
        if (game.table->turn() == player && words)
            playAsRobot(*words, player);
        else if (game.table->turn() == player)
            playAsRobot(*battle, player);
        else if (game.isPreparing() && isMissing && battle)
            battle->place(player, anyFleet(), true);
        else if (!game.isPreparing() || !isMissing)
            continue;
        game.accepted << player;
        return changed(game);
    }
}

void Games::close(Game &game)
{
    if (game.table->winner() == 0)
        return;
    for (const Id player : game.table->players()) {
        const bool hasWon = player == game.table->winner();
        if (!isPractice(game.table->players()))
            ++(hasWon ? m_places[game.type][player].wins : m_places[game.type][player].losses);
        if (game.type == u"erudit")
            m_coins[player] = coins(player) + (hasWon ? 100 : 30);
    }
}

QJsonObject Games::record(const Game &game, Id viewer) const
{
    const Table &table = *game.table;
    QJsonArray players;
    for (const Id id : table.players()) {
        const User &user = m_world.users.at(id);
        QJsonObject player = table.playerState(id);
        player["user_id"] = id;
        player["join_order"] = players.size();
        player["accepted"] = game.accepted.contains(id);
        player["name"] = user.name;
        player["avatar_url"] = user.avatar.isEmpty() ? QString() : m_world.address("/media/" + user.avatar);
        players << player;
    }
    QJsonObject record = table.state(viewer);
    record["id"] = game.id;
    record["chat_id"] = game.chat;
    record["type"] = game.type;
    record["status"] = game.status;
    record["creator_id"] = game.creator;
    record["created_at"] = timeText(game.createdAt);
    record["current_turn_since"] = timeText(game.turnSince);
    record["current_turn_user_id"] = table.turn() == 0 ? QJsonValue() : table.turn();
    record["winner_id"] = table.winner() == 0 ? QJsonValue() : table.winner();
    record["players"] = players;
    return record;
}

Answer Games::list(Id viewer, std::function<bool(const Game &)> condition) const
{
    QJsonArray found;
    for (auto it = m_games.rbegin(); it != m_games.rend(); ++it) {
        if (condition(it->second))
            found << record(it->second, viewer);
    }
    return found;
}

QJsonValue Games::activeOf(Id user) const
{
    for (auto newest = m_games.rbegin(); newest != m_games.rend(); ++newest) {
        const Game &game = newest->second;
        if (game.status == u"active" && game.table->isLeft(user))
            return QJsonObject{{"id", game.id}, {"type", game.type}, {"chat_id", game.chat}, {"turn_user_id", game.table->turn()}};
    }
    return {};
}

QJsonObject Games::leaderboard(const Call &call) const
{
    const auto board = m_places.find(call.query("type"));
    const QHash<Id, Place> places = board == m_places.end() ? QHash<Id, Place>() : board->second;
    QList<Id> order = places.keys();
    std::sort(order.begin(), order.end(), [&](Id a, Id b) {
        return std::tuple(-places[a].wins, places[a].losses, a) < std::tuple(-places[b].wins, places[b].losses, b);
    });
    QJsonArray friends, others;
    QJsonObject answer;
    for (const Id id : order) {
        const Place place = places[id];
        const QJsonObject entry{{"user", userRecord(m_world, m_world.users.at(id), call.me)}, {"wins", place.wins},
            {"losses", place.losses}, {"games", place.wins + place.losses}, {"rank", order.indexOf(id) + 1}};
        if (id == call.me)
            answer["me"] = entry;
        (m_world.contacts->areContacts(call.me, id) ? friends : others) << entry;
    }
    answer["friends"] = friends;
    answer["others"] = others;
    return answer;
}

}
