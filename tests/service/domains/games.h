#pragma once

#include "service/games/table.h"
#include "service/world/world.h"

namespace standin {

class SeaBattle;
class WordGame;

// The games of all chats: invitations, turns, coins and the leaderboard.
class Games
{
public:
    explicit Games(World &world);
    ~Games();

    QJsonValue activeOf(Id user) const;                 // as Presence shows it; null for none
    void refuseWord(const QString &word) { m_refusedWords << word; }
    WordGame &wordGame(Id game);
    // Whom the service plays: they take invitations and make their moves. The robot always is one of them.
    std::function<bool(Id user)> isPlayed = [](Id) { return false; };
    bool hasPlayedByHand(Id user) const { return m_byHand.contains(user); }     // created a game, or took an invitation

    // For a world that has a past
    void setResults(const QString &type, Id user, int wins, int losses) { m_places[type][user] = {wins, losses}; }
    void leavePlayersFree(Id game) { m_games.at(game).bindsPlayers = false; }   // for other games beside it

private:
    struct Game
    {
        Id id = 0;
        Id chat = 0;
        Id creator = 0;
        QString type;                                   // "sea_battle", "erudit"
        QString status = "gathering";                   // then "placing" where fleets are missing, "active", "finished"
        QDateTime createdAt;
        QDateTime turnSince;
        QSet<Id> accepted;
        std::unique_ptr<Table> table;
        bool bindsPlayers = true;

        bool isPreparing() const { return status == u"gathering" || status == u"placing"; }
        bool isRunning() const { return isPreparing() || status == u"active"; }
    };
    struct Place
    {
        int wins = 0;
        int losses = 0;
    };

    void addShared(Router &router);
    void addPlaying(Router &router);
    Answer create(const Call &call);
    Answer playWord(const Call &call);
    Answer once(const Call &call, const std::function<Answer()> &act);
    Game &find(const Call &call);                       // refuses who is not in its chat
    template<typename Kind>
    Kind &tableOf(Game &game);
    QJsonObject record(const Game &game, Id viewer) const;
    Answer list(Id viewer, std::function<bool(const Game &)> condition) const;
    void refuse(Game &game, Id player);                 // the invitation
    void changed(Game &game);
    void letOthersPlay(Id game);
    void close(Game &game);
    void pay(Id user, int price);
    bool isPractice(const QList<Id> &players) const { return players.contains(m_robot); }
    int coins(Id user) const { return m_coins.value(user, 100); }
    QJsonObject leaderboard(const Call &call) const;

    World &m_world;
    std::map<Id, Game> m_games;
    std::map<QString, QHash<Id, Place>> m_places;       // by type
    QHash<Id, int> m_coins;
    QHash<QString, Answer> m_answers;                   // of keyed calls
    QSet<QString> m_refusedWords;
    QSet<Id> m_byHand;
    Id m_robot = 0;
};

}
