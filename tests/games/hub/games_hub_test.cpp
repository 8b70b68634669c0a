#include "../games_table.h"
#include "games/hub/chat_games.h"
#include "games/hub/creation_refusal.h"
#include "games/hub/game_row.h"
#include "games/hub/joy_state.h"
#include "games/leaderboard/leader_table.h"
#include "kit/manual_clock.h"

using namespace std::chrono_literals;

namespace {

constexpr qint64 me = 1;

ChatPtr chatOf(qint64 id, const QString &type, const QList<User> &members)
{
    return std::make_shared<const Chat>(Chat{.id = id, .type = type, .name = type == "personal" ? "" : "Семья", .members = members});
}

// The chats in these tests know just these two by name. User 3 takes part in games without being a
// member, which is how a stranger comes in.
const User myself{me, "Анна"}, boris{2, "Борис"};

TrackedGame tracked(const QString &type, const QString &status, std::optional<qint64> turn, const QList<qint64> &players = {2, me, 3})
{
    return {.id = 5, .chatId = 7, .status = status, .type = type, .currentTurnUserId = turn, .playerIds = players, .invitedPending = status == "invited"};
}

}

// The ways to the games: marks, pill, hub, sheets, and the table of winners.
class GamesHubTest : public QObject, GamesTable
{
    Q_OBJECT

    static int joyOf(QQuickItem &within, const char *name = "gameMark")     // -1 without a mark
    {
        // The search covers everything below the item, and -1 keeps a missing mark apart from each
        // state it could show.
        const auto *mark = within.findChild<QQuickItem *>(name);
        return mark ? mark->property("joyState").toInt() : -1;
    }

private slots:
    void init()
    {
        begin();
        // Contacts decide who learns of a game by presence. Anna and Vera are contacts of Boris
        // and not of each other.
        m_service->makeContacts(m_boris, m_anna);           // only they are told what he plays
        m_service->makeContacts(m_boris, m_vera);
    }
    void cleanup() { m_service.reset(); }

    // Words

    void aGameIsToldInHubAndPill_data()
    {
        QTest::addColumn<TrackedGame>("game");
        QTest::addColumn<QString>("hub");
        QTest::addColumn<QString>("pill");
        QTest::newRow("my move") << tracked("erudit", "active", me) << "твой ход!" << "твой ход";
        QTest::newRow("a member's") << tracked("erudit", "active", 2) << "ходит Борис" << "ходит Борис";
        // A player whose name isn't known is called differently in the two places, so hub and pill
        // can't share one line.
        QTest::newRow("a stranger's") << tracked("erudit", "active", 3) << "ходит соперник" << "ходит игрок";
        QTest::newRow("nobody's") << tracked({}, "active", {}, {}) << "ходит соперник" << "идёт игра";
        QTest::newRow("invited") << tracked("erudit", "invited", {}) << "тебя зовут — жми, чтобы принять" << "собираем игроков";
        // The turn is set although the ships are still being placed; the status must count for
        // more than the turn.
        QTest::newRow("placing") << tracked("sea_battle", "gathering", me) << "собирается партия" << "ждём расстановку";
        QTest::newRow("of others") << tracked("erudit", "active", 2, {2, 3}) << "ходит Борис" << "идёт партия — глянуть?";
        QTest::newRow("others gather") << tracked("sea_battle", "gathering", {}, {2, 3}) << "собирается партия" << "собирается партия";
    }
    void aGameIsToldInHubAndPill()
    {
        QFETCH(TrackedGame, game);
        // Both lines come from the same game and chat, and QTEST compares each with the column it
        // names.
        QTEST(GameRow::inHub(game, chatOf(7, "group", {myself, boris}), me).line, "hub");
        QTEST(GameRow::inPill(game, chatOf(7, "group", {myself, boris}), me).line, "pill");
    }

    void theHubNamesPlacesAndEachOpponentOnce()
    {
        // A personal chat is named after the opponent, a group after its own name. The next check
        // has no type for its game, which is then told as a sea battle.
        QCOMPARE(GameRow::inHub(tracked("erudit", "active", me), chatOf(7, "personal", {myself, boris}), me).title, "Эрудит с Борис");
        QCOMPARE(GameRow::inHub(tracked({}, "active", me), chatOf(7, "group", {}), me).title, "Морской бой в «Семья»");
        // The chat may not be loaded yet, and then the title does without a place.
        QCOMPARE(GameRow::inHub(tracked("sea_battle", "active", me), nullptr, me).title, "Морской бой");

        Chat broadcast = *chatOf(4, "personal", {myself, {4, "Рассылка"}});
        broadcast.isBroadcast = true;
        // Five of the six chats give no row: the first is a group, the second has no opponent, the
        // third a deleted one, the fourth is a broadcast, and the last repeats Boris. His first
        // chat, 5, is the one that stays.
        const QList<GameRow> rows = duelRows({chatOf(1, "group", {myself, {3, "Вера"}}), chatOf(2, "personal", {myself}),
            chatOf(3, "personal", {myself, {.id = 9, .isDeleted = true}}), std::make_shared<const Chat>(broadcast),
            chatOf(5, "personal", {myself, boris}), chatOf(6, "personal", {boris, myself})}, me);
        QCOMPARE(rows, (QList<GameRow>{{5, "Борис", {}}}));
    }

    void theSheetTellsHowABattleStands_data()
    {
        QTest::addColumn<BattleState>("state");
        QTest::addColumn<QString>("expected");
        const auto gathering = [](const QList<BattlePlayer> &players) { return BattleState{.status = "gathering", .players = players}; };
        QTest::newRow("my move") << BattleState{.currentTurnUserId = me} << "🎯 Твой ход!";
        QTest::newRow("theirs") << BattleState{.currentTurnUserId = 2} << "Бой идёт — ходит Борис";
        // Those who have not accepted are waited for before anybody's ships, and user 3 is listed
        // without a name.
        QTest::newRow("invited") << gathering({{me}, {.userId = 2, .accepted = false}, {.userId = 3, .accepted = false}}) << "Ждём согласия: Борис, игрок";
        QTest::newRow("placing") << gathering({{me}, {.userId = 2, .ready = true}}) << "Ждём, когда ты расставит корабли";
        // Everybody is ready, yet the status still says gathering: the moment before the battle
        // starts.
        QTest::newRow("ready") << gathering({{.userId = 2, .ready = true}}) << "Вот-вот начнётся…";
    }
    void theSheetTellsHowABattleStands()
    {
        QFETCH(BattleState, state);
        QTEST(statusLabel(state, chatOf(7, "group", {myself, boris}), me), "expected");
    }

    void theSheetTellsWhenItBegan()
    {
        // Stops the clock at noon, so that "today" means the same whenever the test runs.
        const ManualClock clock(QDateTime({2026, 3, 4}, {12, 0}));
        QCOMPARE(startedLabel("2026-03-04T09:05:00"), "Игра начата сегодня в 09:05");
        // This is barely twelve hours ago but on another calendar day, so the date is told: what
        // counts is the day, not the time that has passed.
        QCOMPARE(startedLabel("2026-03-03T23:59:00"), "Игра начата 03.03 в 23:59");
        // The value comes from the service as JSON and need not be text; a number must not break
        // the label.
        QCOMPARE(startedLabel(17), "");
    }

    void conflictsAreToldInTheUsersWords()
    {
        // The code is found at the start of a longer text, so the service may add words to it.
        QVERIFY(human409(409, "ALREADY_IN_GAME in this chat").startsWith("Кто-то из выбранных"));
        QVERIFY(human409(409, "active_game").startsWith("В этом чате"));
        // A text without a known code is shown as it came; a blank one, below, is replaced by a
        // sentence with the status.
        QCOMPARE(human409(409, "Поздно"), "Поздно");
        QCOMPARE(human409(409, " "), "Партию сейчас не создать (409)");
        // Other statuses give null even if their text would fit, which leaves them to the caller.
        QVERIFY(human409(422, "busy").isNull());
    }

    void theJoystickShowsWhatIsMostUrgent()
    {
        ManualClock clock;
        TrackedGame mine = tracked({}, "active", me);
        mine.turnSince = clock.now();
        const TrackedGame theirs = tracked({}, "active", 2), idle = tracked({}, "gathering", me);
        QCOMPARE(hubJoyStateAll({idle}, me), JoyState::Idle);
        QCOMPARE(hubJoyStateAll({theirs, idle}, me), JoyState::Theirs);
        // Exactly three hours still count as my turn, and one millisecond more makes it stale.
        clock.sleep(3h);
        QCOMPARE(hubJoyStateAll({mine, theirs}, me), JoyState::Mine);
        clock.sleep(1ms);
        // One stale game is enough, though the other has no time for its turn at all.
        QCOMPARE(hubJoyStateAll({mine, tracked({}, "active", me)}, me), JoyState::Stale);

        // User 2 plays in chat 7 and anybody else in chat 8. The id is ten times the user's, so
        // the result tells whose presence it came from: 20 is that of Boris.
        const ActiveGameOf presence = [](qint64 user) { return ActiveGame{user * 10, "erudit", user == 2 ? 7 : 8, {}}; };
        // A running game that is tracked comes before anything known by presence.
        QCOMPARE(groupActiveGame(*chatOf(7, "group", {myself, boris}), {theirs}, presence)->id, 5);
        // A game that still gathers is passed over, and the presence of Boris gives his game.
        QCOMPARE(groupActiveGame(*chatOf(7, "group", {myself, boris}), {idle}, presence)->id, 20);
        // The same members in a channel give no game.
        QVERIFY(!groupActiveGame(*chatOf(7, "channel", {myself, boris}), {}, presence));
    }

    void thePodiumIsTheFriends_data()
    {
        QTest::addColumn<LeaderboardData>("data");
        QTest::addColumn<QString>("expected");              // the podium from left to right, then the rows
        // Takes wins and all games played; the losses are worked out, so A has 11 and B has 1.
        const auto entry = [](qint64 id, const char *name, int wins, int games) { return LeaderboardEntry{{id, name}, wins, games - wins, games, {}}; };
        const LeaderboardEntry a = entry(2, "A", 9, 20), b = entry(3, "B", 9, 10), c = entry(4, "C", 1, 2), mine = entry(me, "Me", 5, 5);
        QTest::newRow("I join them") << LeaderboardData{{a, b, c}, {a}, mine} << "2A 1B 3Ты | ДРУЗЬЯ 4C | ДРУГИЕ ИГРОКИ 1A";
        QTest::newRow("three with me") << LeaderboardData{{mine, a, c}, {}, mine} << "2Ты 1A 3C | ДРУГИЕ ИГРОКИ Пока пусто — зови людей в KOLTA";
        // Without friends the others fill the podium. They keep the order in which they came: C is
        // first with 1 win, before A with 9.
        QTest::newRow("no friends") << LeaderboardData{{}, {c, a}, {}} << "2A 1C | ДРУГИЕ ИГРОКИ 1C 2A";
    }
    void thePodiumIsTheFriends()
    {
        QFETCH(LeaderboardData, data);
        const LeaderTable table = LeaderTable::of(data, me);
        QStringList words;
        for (const LeaderRow &row : table.podium + table.rows) {
            if (!row.heading.isEmpty())
                words << "|" << row.heading;
            // A row without a user holds no person but a hint, such as the one for an empty list.
            words << (row.userId ? QString::number(row.number) + row.title : row.hint);
        }
        QTEST(words.join(' '), "expected");
    }

    // In the window

    void marksAndPillFollowTheGame_data() { WindowLook::addTwoRows(); }
    void marksAndPillFollowTheGame()
    {
        PlayersWindow anna(*m_service, m_anna, WindowLook::ofRow());
        anna.openChat(m_group);
        // The items are looked up once, so the marks have to change within them; a row that was
        // built anew would leave these references behind.
        QQuickItem &row = *anna.rowOf(m_group), &title = anna.driver().item("chatTitle"), &hub = anna.driver().item("gamesButton");
        // The row in the list, the chat's title and the button of the hub, in this order. The
        // first two have no mark without a game, while the hub's joystick is there and idle.
        const auto marks = [&] { return QList{joyOf(row), joyOf(title), joyOf(hub, "hubJoystick")}; };
        QCOMPARE(marks(), (QList<int>{-1, -1, JoyState::Idle}));

        const standin::Id game = battle({m_boris, m_anna});
        QTRY_COMPARE(marks(), QList<int>(3, JoyState::Theirs));
        QTRY_COMPARE(anna.text("gamePillLine"), "ходит Борис");
        // No ship of the fleet covers this cell, so the shot misses and the turn goes to Anna.
        act(m_boris, game, "shoot", {{"x", 3}, {"y", 8}});
        QTRY_COMPARE(marks(), QList<int>(3, JoyState::Mine));
        anna.picture("games-marks");
        anna.click("gameMarkButton");
        anna.arrive("battleScreen");
        anna.click("backButton");
        anna.arrive("chatScreen");
        act(m_boris, game, "surrender");
        QTRY_COMPARE(marks(), (QList<int>{-1, -1, JoyState::Idle}));

        battle({m_boris, m_vera});                          // known by their presence alone
        // Anna doesn't play in this game and hears of it through Boris, her contact. The chat is
        // marked, but her hub stays idle because it shows her own games.
        QTRY_COMPARE(marks(), (QList<int>{JoyState::Theirs, JoyState::Theirs, JoyState::Idle}));
        anna.click("gameMarkButton");
        QCOMPARE(anna.stage.toast(), "Просмотр морского боя зрителем — скоро ⚓");
    }

    void othersGameEndsWhileTheConnectionIsGone()
    {
        PlayersWindow anna(*m_service, m_anna);
        anna.openChat(m_group);
        const standin::Id game = battle({m_boris, m_vera});
        QTRY_COMPARE(anna.text("gamePillLine"), "идёт бой — глянуть?");
        // The surrender happens while the connection is cut, so its event can be missed. The pill
        // must go anyway once the window has caught up.
        m_service->cutSockets();
        act(m_boris, game, "surrender");
        QTRY_VERIFY(!anna.shows("gamePill"));
    }

    void aGameLeavesWithItsGroup()
    {
        battle({m_boris, m_anna});
        // The window opens after the battle began, with Boris to move, so its first state comes
        // from loading and not from an event.
        PlayersWindow boris(*m_service, m_boris);
        QQuickItem &hub = boris.driver().item("gamesButton");
        QTRY_COMPARE(joyOf(hub, "hubJoystick"), int(JoyState::Mine));
        // The game itself isn't ended here; Boris loses it by leaving the chat it belongs to.
        m_service->call(m_anna, "DELETE", QString("/chats/%1/members/%2").arg(m_group).arg(m_boris));
        QTRY_COMPARE(joyOf(hub, "hubJoystick"), int(JoyState::Idle));
    }

    void theHubLeadsToADuel_data() { WindowLook::addRows(); }
    void theHubLeadsToADuel()
    {
        standin::Id duel = 0;
        for (const QString name : {"Глеб", "Дина", "Егор 🎸", "Жанна", "Зоя"}) {
            const standin::Id person = m_service->addUser(name);
            duel = m_service->personalChat(m_anna, person);
            m_service->write(person, duel, "привет");
            const standin::Id group = m_service->group("Клуб, где играет " + name + " и все остальные", m_anna, {person});
            // By the order of the strings the last three names come after this one, so the first
            // two people get a game and the others just their chats. The long names of the groups
            // test how the rows cut their text.
            if (name > "Егор")
                continue;
            // One duel in a personal chat and one word game in a group, to which Anna is merely
            // invited, fill the hub with rows of different kinds.
            const standin::Id game = name == "Глеб" ? battle({m_anna, person}, duel) : create({person, m_anna}, {{"type", "erudit"}}, group);
            m_service->with([=](standin::World &world) { world.games->leavePlayersFree(game); });
        }
        PlayersWindow anna(*m_service, m_anna, WindowLook::ofRow());
        anna.click("gamesButton");
        // Begins while the hub is open, so its row has to appear without opening the hub again.
        const standin::Id late = battle({m_boris, m_anna});
        anna.driver().item(QString("hubGame%1").arg(late));
        anna.picture("games-hub");
        anna.driver().press(Qt::Key_Down);
        // The keyboard has to reach the games from the hub itself, without a click into the list
        // first.
        QVERIFY(anna.driver().item("gamesHub").window()->activeFocusItem()->objectName().startsWith("hubGame"));
        anna.click("duelTile");
        anna.arrive("duelPicker");
        anna.picture("games-duel");
        // This matches nobody. The shorter text below finds one person although it has other
        // capitals and spaces around it.
        anna.driver().type(" ЗОЙ ");
        anna.picture("games-duel-nobody");
        anna.click("clearDuelSearch");
        anna.driver().type(" ЗО ");
        // `duel` holds the chat of the last person in the loop, the one that the search leaves.
        anna.click("gameChat", duel);
        anna.arrive("gamesSheet");
        anna.picture("games-sheet");
        // A click beside the sheet closes it.
        anna.driver().clickAt({10, 250});
        QTRY_VERIFY(!anna.shows("gamesSheet"));
    }

    void opponentsAreChosen_data() { WindowLook::addRows(); }
    void opponentsAreChosen()
    {
        const standin::Id gleb = m_service->addUser("Глеб"), dina = m_service->addUser("Дина");
        const standin::Id club = m_service->group("Клуб", m_anna, {m_boris, m_vera, gleb, dina});
        // Boris and Vera are now in a game in another chat, which is what the service objects to
        // further down.
        create({m_boris, m_vera});
        PlayersWindow anna(*m_service, m_anna, WindowLook::ofRow());
        anna.openGamesOf(club);
        anna.click("seaCardButton");
        anna.arrive("createGameSheet");
        // With no opponent chosen there is nothing to create.
        QVERIFY(!anna.driver().item("createGame").isEnabled());
        for (const standin::Id person : {m_vera, gleb, m_boris})
            anna.click("opponent", person);
        QCOMPARE(anna.text("playerCount"), "4/4");
        // Anna and three others make four, so a further person can't be chosen until one is taken
        // out.
        QVERIFY(!anna.driver().item(QString("opponent%1").arg(dina)).isEnabled());
        anna.click("createGame");
        QTRY_VERIFY(anna.text("createError").startsWith("Кто-то из выбранных"));
        // Anna comes first as the creator, and the others follow in the order of the clicks, not
        // in that of the list.
        QCOMPARE(json::parseObject(m_service->requests("POST", "/chats/*/games").last().body)["invited_user_ids"].toArray(), json::array({m_anna, m_vera, gleb, m_boris}));
        anna.picture("games-create-sea");
        pass(5000);
        // The error goes by itself, and its row gives back its space instead of leaving a gap.
        QCOMPARE(anna.driver().item("createError").parentItem()->height(), 0);

        anna.driver().press(Qt::Key_Escape);
        pass(300);
        anna.openGamesOf(club);
        anna.click("eruditCardButton");
        anna.arrive("practiceGame");
        anna.click("opponent", m_vera);
        // With no answer at all there is no text from the service, so a general sentence is shown.
        m_service->on("POST", "/chats/*/games").dropConnection();
        anna.click("practiceGame");
        QTRY_COMPARE(anna.text("createError"), "Не удалось создать партию");
        anna.picture("games-create-words");
    }

    void aServiceWithoutGamesLeavesAPreview()
    {
        // The service doesn't know the games yet. The window then offers the placement to try out
        // instead of an error.
        m_service->on("POST", "/chats/*/games").answer(404);
        PlayersWindow anna(*m_service, m_anna);
        anna.openGamesOf(m_group);
        anna.click("seaCardButton");
        anna.click("opponent", m_boris);
        anna.click("createGame");
        anna.arrive("placementScreen");
        QCOMPARE(anna.stage.toast(), "Сервер игр ещё готовится — вот превью расстановки ⚓");
        pass(3000);
        anna.click("shuffleFleet");
        anna.click("fleetReady");
        anna.picture("sea-preview");
        anna.click("closePreview");
        // The ships of the preview belong to no game, so pressing ready must send nothing.
        QVERIFY(m_service->requests("POST", "/games/*/placement").isEmpty());
    }

    void aGameThatIsCreatedAfterItsSheetClosedOpensNothing()
    {
        standin::Rule &slow = m_service->on("POST", "/chats/*/games").hold();
        PlayersWindow anna(*m_service, m_anna);
        anna.openGamesOf(m_group);
        anna.click("seaCardButton");
        anna.click("opponent", m_boris);
        anna.click("createGame");
        // The request has to be on its way before the sheet closes, or the test would check a
        // creation that was never asked for.
        QTRY_COMPARE(slow.waiting(), 1);
        anna.driver().press(Qt::Key_Escape);
        slow.release();
        pass(600);
        QVERIFY(!anna.shows("placementScreen") && !anna.shows("createGameSheet"));
    }

    void aBattleThatComesLateCoversNothingNew()
    {
        const standin::Id game = battle({m_boris, m_anna});
        PlayersWindow anna(*m_service, m_anna);
        // Three rounds with the same late battle: with nothing opened meanwhile it appears, but a
        // sheet or a chat that the user has opened since must stay uncovered.
        for (const QString opened : {"", "sheet", "chat"}) {
            // Each round needs its own rule, since once() uses it up with one request.
            standin::Rule &slow = m_service->on("GET", "/games/*").once().hold();
            anna.click("gamesButton");
            anna.click("hubGame", game);
            QTRY_COMPARE(slow.waiting(), 1);
            if (opened == "chat")
                anna.openChat(m_group);
            else if (opened == "sheet")
                anna.click("gamesButton");
            slow.release();
            pass(600);
            QCOMPARE(anna.shows("battleScreen"), opened.isEmpty());
            // Leaves the window as the next round expects it; the chat, opened last, needs no
            // closing.
            if (opened.isEmpty())
                anna.click("backButton");
            else if (opened == "sheet")
                anna.driver().press(Qt::Key_Escape);
            pass(600);
        }
    }

    void aWordGameIsOpenedAsWhatTheUserIsInIt()
    {
        const standin::Id game = create({m_boris, m_anna}, {{"type", "erudit"}});
        m_service->on("GET", "/games/mine").changeList([](QJsonArray &games) {      // its type has to be asked for
            QJsonObject untyped = games.at(0).toObject();
            untyped.remove("type");
            games = {untyped};
        });
        // Without these events the window can't learn the type by the way, and has to ask for it
        // when the game is opened.
        m_service->events("game.updated").leaveOut();
        PlayersWindow anna(*m_service, m_anna), vera(*m_service, m_vera);
        const auto opened = [](PlayersWindow &window, const char *property) { return window.driver().item("eruditScreen").property(property); };
        anna.openFromHub(game, "eruditScreen");
        // Anna is invited, so opening the game accepts for her. Boris created it, and with her the
        // game becomes active.
        QCOMPARE(opened(anna, "spectator"), false);
        QCOMPARE(gameOfGroup(m_anna)["status"], "active");

        // Drops Anna's acceptance from the record, so the check below sees just what Vera's window
        // sends.
        m_service->forgetRequests();
        vera.openChat(m_group);
        vera.click("gameMarkButton");
        // Vera isn't a player and watches. Her window must not try to accept a game for her.
        QCOMPARE(opened(vera, "spectator"), true);
        QVERIFY(m_service->requests("POST", "/games/*/accept").isEmpty());

        vera.arrive("eruditScreen");
        vera.driver().press(Qt::Key_Escape);
        vera.arrive("chatScreen");
        vera.openGamesOf(m_group);
        const QPoint card = vera.driver().placeOf("eruditCardDescription").toPoint();
        // The button is pressed and not yet released when the screen is checked, which a whole
        // click couldn't show. The game id of -1 tells that this isn't the running game of the
        // group.
        QTest::mousePress(vera.stage.window.get(), Qt::LeftButton, {}, card);
        QCOMPARE(opened(vera, "gameId"), -1);
        QTest::mouseRelease(vera.stage.window.get(), Qt::LeftButton, {}, card);
    }

    void onlyItsCreatorCancelsAGame()
    {
        const standin::Id game = create({m_anna, m_boris, m_vera});
        // Boris has placed his ships, so the game leads him to its screen and not to an
        // invitation.
        act(m_boris, game, "placement", {{"ships", json::array(fleet)}});
        PlayersWindow anna(*m_service, m_anna), boris(*m_service, m_boris);
        boris.openGamesOf(m_group);
        QVERIFY(!boris.shows("cancelGame"));
        // The card of the word game tells of the sea battle as well and leads to it, as the chat
        // already has a game.
        QCOMPARE(boris.text("eruditCardButton"), "Идёт морской бой");
        boris.click("eruditCardButton");
        boris.arrive("turnBanner");

        anna.openGamesOf(m_group);
        anna.picture("games-sheet-gathering");
        // Fails once, so the loop sees an error at first and then a cancellation that works, with
        // the game still there in between.
        m_service->on("POST", "/games/*/cancel").once().dropConnection();
        for (const char *told : {"Не удалось отменить", "Партия отменена"}) {
            // Clears the earlier toast, so that the one found below belongs to this attempt.
            anna.stage.look.toast.dismiss();
            pass(400);
            anna.click("cancelGame");
            anna.picture("games-cancel");
            anna.click("confirmButton");
            QTRY_COMPARE(anna.stage.toast(), told);
        }
        QTRY_COMPARE(anna.text("seaCardButton"), "Создать игру");
        // Boris has the game open and must be told there that it is over.
        QTRY_COMPARE(boris.text("turnBanner"), "Партия отменена");
        boris.picture("sea-cancelled");
    }

    void winnersLeadToTheirChats_data() { WindowLook::addRows(); }
    void winnersLeadToTheirChats()
    {
        // The order is that of the places. With 20 for the first and 3 less for each further one,
        // Anna is fourth with 11.
        QList<standin::Id> people{m_boris, m_vera, m_service->addUser("Глеб"), m_anna, m_service->addUser("Дина"), m_service->addUser("Егор")};
        // Adds Vera and Gleb to the contacts from init(), so Anna's friends fill the three places
        // above her.
        for (const standin::Id person : people.mid(1, 2))
            m_service->makeContacts(m_anna, person);
        m_service->with([&](standin::World &world) {
            for (int place = 0; place < people.size(); ++place)
                world.games->setResults("erudit", people[place], 20 - 3 * place, 3 * place + 1);
        });
        PlayersWindow anna(*m_service, m_anna, WindowLook::ofRow());
        anna.click("gamesButton");
        anna.click("leadersTile");
        anna.arrive("podium1");
        const auto *pages = anna.stage.window->property("pageLayer").value<QQuickItem *>();
        QVERIFY(pages->property("isNight").toBool());       // a dialog leaves the window's buttons white
        anna.picture("games-leaders");
        // A click on oneself opens no chat: the podium is still there to be clicked afterwards.
        anna.click("leader", m_anna);
        pass(600);
        anna.click("podium2");
        anna.arrive("chatScreen");
        // The chat takes the table's place, and the window's buttons have to return to the colours
        // of the day.
        QVERIFY(!anna.shows("leaderboardScreen"));
        QVERIFY(!pages->property("isNight").toBool());
        QCOMPARE(anna.text("chatTitleText"), "Вера Константинопольская-Задунайская");
    }

    void aTableThatDoesNotComeSaysWhy()
    {
        PlayersWindow anna(*m_service, m_anna);
        // The first answer is held back until another game has been chosen.
        standin::Rule &first = m_service->on("GET", "/games/leaderboard").once().answer(404).hold();
        anna.click("gamesButton");
        anna.click("leadersTile");
        anna.arrive("leaderboardScreen");
        // The row has a number of wins but no user, so an answer that arrives well can still be
        // unreadable. That has to offer another try.
        m_service->on("GET", "/games/leaderboard").once().answer(200, QJsonObject{{"others", QJsonArray{QJsonObject{{"wins", 1}}}}});
        anna.click("sea_battleChip");
        anna.driver().item("leadersRetry");
        // The late 404 must not replace the failure of the game that is now shown; otherwise the
        // button pressed below would be gone.
        first.release();                                    // of the other game
        anna.picture("games-leaders-failed");
        // Both rules for a single answer are used up, so this request gets the service's own
        // table, which is empty.
        anna.click("leadersRetry");
        QTRY_COMPARE(anna.text("leadersNotice"), "Пока никто не сыграл ни одной партии — стань первым!");
        m_service->on("GET", "/games/leaderboard").answer(404);
        anna.click("eruditChip");
        QTRY_VERIFY(anna.text("leadersNotice").startsWith("Сервер ещё готовит"));
        // A service that doesn't know the table won't know it a moment later either, so no other
        // try is offered.
        QVERIFY(!anna.shows("leadersRetry"));
        anna.driver().press(Qt::Key_Escape);
        QTRY_VERIFY(!anna.shows("leaderboardScreen"));
    }
};

QTEST_MAIN(GamesHubTest)
#include "games_hub_test.moc"
