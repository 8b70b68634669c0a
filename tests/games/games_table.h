/*
 * Gives the tests of the games a service with three users in one group, and windows in which they
 * play. GamesTable sets up games by calling the service directly, as if the players used other
 * devices, while PlayersWindow clicks and looks through one user's window. A test derives from
 * GamesTable, calls begin() before anything else and opens its windows on m_service, which has to
 * outlive them.
 */
#pragma once

#include "games/notebook/notebook_board.h"
#include "games/sea_battle/rules/fleet.h"
#include "screens/home/home_window.h"
#include "service/domains/games.h"
#include "utils/json.h"

// One person's window, and their hands on what the games show.
class PlayersWindow : public HomeWindow
{
public:
    PlayersWindow(standin::Service &service, standin::Id user, const WindowLook &look = {}) : HomeWindow(service, user, look)
    {
        openAndLoad();
    }

    void click(const QString &name) { driver().click(name); }
    // Rows and tiles are named after what they stand for, such as hubGame5 for the game with id 5.
    void click(const char *name, standin::Id id) { click(name + QString::number(id)); }
    // Looks once without failing, unlike the calls through item(), so it also serves to check that
    // something is absent.
    bool shows(const QString &name) { return driver().find(name) != nullptr; }
    QString text(const QString &name) { return driver().item(name).property("text").toString(); }
    void arrive(const QString &name)                        // at a page or sheet, once it rests
    {
        driver().item(name);
        pass(600);
    }
    void openFromHub(standin::Id game, const QString &page)
    {
        click("gamesButton");
        click("hubGame", game);
        arrive(page);
    }
    void openGamesOf(standin::Id chat)
    {
        click("gamesButton");
        click("gameChat", chat);
        arrive("gamesSheet");
        // The sheet opens before its games are known, and until then its buttons don't show what
        // they will lead to.
        waitUntil([this] { return !shows("gamesLoading"); });
    }

    NotebookBoard &board()
    {
        // Takes the board of the battle if there is one, otherwise that of the placement. The cast
        // is unchecked, so both names must belong to a NotebookBoard.
        return static_cast<NotebookBoard &>(driver().item(shows("battleBoard") ? "battleBoard" : "placementBoard"));
    }
    QPointF placeOf(QPoint shownCell) { return board().mapToScene(board().rectOf(shownCell).center()); }
    void tap(QPoint shownCell) { driver().clickAt(placeOf(shownCell)); }
    void picture(const QString &name)
    {
        pass(300);
        // In a test with data the row's name is added, so that the rows don't overwrite each
        // other's pictures.
        driver().picture(QTest::currentDataTag() ? name + '-' + QTest::currentDataTag() : name);
    }
};

// A service with a family that plays in its group.
class GamesTable
{
protected:
    void begin()
    {
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_anna = m_service->addUser("Анна");
        m_boris = m_service->addUser("Борис");
        m_vera = m_service->addUser("Вера Константинопольская-Задунайская");
        m_group = m_service->group("Семья", m_anna, {m_boris, m_vera});
    }

    standin::Id create(QList<standin::Id> players, QJsonObject more = {}, standin::Id chat = 0)     // by the first of them
    {
        // The creator is in the list of invited users as well. Chat 0 stands for the group.
        more["invited_user_ids"] = json::array(players);
        return m_service->call(players.first(), "POST", QString("/chats/%1/games").arg(chat ? chat : m_group), more).object().value("game")["id"].toInteger();
    }
    QJsonObject act(standin::Id user, standin::Id game, const char *action, const QJsonObject &body = {})
    {
        return m_service->call(user, "POST", QString("/games/%1/%2").arg(game).arg(action), body).object();
    }
    standin::Id battle(const QList<standin::Id> &players, standin::Id chat = 0)     // all have `fleet`; the first one shoots
    {
        const standin::Id game = create(players, {}, chat);
        // Everybody places the same ships, so a test knows from `fleet` alone whether a shot hits.
        // With more than two players, accept_neutral is sent too.
        for (const standin::Id player : players)
            act(player, game, "placement", {{"ships", json::array(fleet)}, {"accept_neutral", players.size() > 2}});
        return game;
    }
    const QJsonObject gameOfGroup(standin::Id viewer)       // the newest
    {
        return m_service->call(viewer, "GET", QString("/chats/%1/games").arg(m_group)).array().at(0).toObject();
    }

    // Cells that no ship covers, such as 3, 8, serve for a shot that misses.
    static inline const QList<PlacedShip> fleet{{0, 0, 4}, {0, 2, 3}, {0, 4, 2}, {7, 0, 2, false}, {5, 3, 1}, {5, 5, 1}, {2, 7, 1}};

    std::unique_ptr<standin::Service> m_service;
    standin::Id m_anna = 0, m_boris = 0, m_vera = 0, m_group = 0;
};
