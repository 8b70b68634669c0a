#include "../games_table.h"
#include "games/sea_battle/rules/battle_view.h"
#include "service/samples/lively_people.h"
#include "service/samples/sample_games.h"
#include "service/samples/sample_world.h"

#include <QKeyEvent>
#include <QPainter>
#include <QSignalSpy>

using namespace std::chrono_literals;

// Sea battles in windows, from the invitation to the end. The first player sees the board upside down, so each of two
// finds the other's sector in the upper rows.
class SeaBattleTest : public QObject, GamesTable
{
    Q_OBJECT

    const QString myTurn = "🎯 Твой ход — выбери клетку";

    // Counts by Anna's reading of the group's game, so it tells what the service has accepted and
    // not what a window shows.
    int shots() { return int(gameOfGroup(m_anna)["shots"].toArray().size()); }
    // Settles before counting, so that a reading still under way is included. Without that a late
    // one would be counted as the effect of the next step.
    int reads(standin::Id game) { return settle(), int(m_service->requests("GET", QString("/games/%1").arg(game)).size()); }
    // Takes the cell as the window shows it, not as the service stores it. A failed QCOMPARE
    // leaves only this helper and not the test that called it, so loops around it have to look for
    // a failure themselves.
    void fire(PlayersWindow &window, QPoint shownCell)
    {
        window.tap(shownCell);
        QCOMPARE(window.text("fireButton"), "💥 Огонь!");
        window.click("fireButton");
        settle();
    }

private slots:
    // Qt Test runs this before every test function and every data row, so no rule, game or request
    // count carries over to the next one.
    void init() { begin(); }
    // The windows are locals of the tests and therefore gone by now. The service has to outlive
    // them, as they talk to it.
    void cleanup() { m_service.reset(); }

    // Three clients share one service, so every step in one window has to reach the other two by
    // itself. Anna invites and is the first player, Boris is the second, and Vera is only a member
    // of the group.
    void twoPlayAWholeBattleAndAThirdWatches()
    {
        PlayersWindow anna(*m_service, m_anna), boris(*m_service, m_boris, {.isDark = false}), vera(*m_service, m_vera);
        anna.openGamesOf(m_group);
        anna.click("seaCardButton");
        anna.click("opponent", m_boris);
        anna.click("neutralOption");
        anna.click("createGame");
        anna.arrive("placementScreen");
        // The click on neutralOption has created this game without a neutral ship, so the
        // placement must not offer one.
        QVERIFY(!anna.shows("neutralShip"));
        anna.click("shuffleFleet");
        anna.click("fleetReady");
        QTRY_COMPARE(anna.text("turnBanner"), "Ждём, пока все расставят корабли…");

        boris.driver().item("inviteMark");
        boris.openFromHub(gameOfGroup(m_boris)["id"].toInteger(), "placementScreen");
        // Boris has pressed nothing to accept: opening the game from the hub does it. He is at
        // index 1, because the one who invites comes first.
        QVERIFY(gameOfGroup(m_anna)["players"][1]["accepted"].toBool());
        boris.click("shuffleFleet");
        boris.click("fleetReady");
        boris.arrive("fireButton");

        vera.openChat(m_group);
        QTRY_COMPARE(vera.text("gamePillLine"), "идёт бой — глянуть?");
        vera.click("gamePill");
        vera.arrive("fireButton");
        QCOMPARE(vera.text("fireButton"), "👀 Ты зритель");
        QVERIFY(!vera.shows("muteBattle") && !vera.shows("surrenderBattle"));

        QTRY_COMPARE(anna.text("turnBanner"), myTurn);
        // Aiming out of turn is possible, but the button then names the reason instead of offering
        // to fire.
        boris.tap({1, 9});
        QCOMPARE(boris.text("fireButton"), "Не твой ход");
        // Row 9 is water between the sectors, so this shot misses and the turn goes to Boris. His
        // own miss below gives it back, and Anna can then sink his fleet without a break.
        fire(anna, {1, 9});
        QTRY_COMPARE(boris.text("turnBanner"), myTurn);
        QCOMPARE(vera.text("turnBanner"), "Ходит Борис");
        fire(boris, {2, 9});
        // The ships are read from Boris's answer, where his fleet is myShips. The loop relies on a
        // hit leaving the turn with Anna: he never fires in between, and her banner is awaited
        // before each shot.
        for (const PlacedShip &ship : BattleState::fromJson(gameOfGroup(m_boris)).myShips) {
            for (int part = 0; part < ship.len; ++part) {
                QTRY_COMPARE(anna.text("turnBanner"), myTurn);
                // Turns a cell of Boris's own sector into the one Anna sees: x stays and the row
                // is counted from 7 downwards. A ship of three at x 2, y 1 is hit at (2, 6), (3,
                // 6), (4, 6) when horizontal, and at (2, 6), (2, 5), (2, 4) when vertical.
                fire(anna, {ship.x + (ship.horizontal ? part : 0), 7 - ship.y - (ship.horizontal ? 0 : part)});
            }
        }
        QTRY_COMPARE(anna.text("turnBanner"), "🏆 Победа! Море твоё");
        QTRY_COMPARE(boris.text("turnBanner"), "💥 Партия окончена — победил Анна");
        QTRY_COMPARE(vera.text("turnBanner"), "💥 Партия окончена — победил Анна");
        QVERIFY(!anna.shows("fireButton") && !anna.shows("surrenderBattle"));
        anna.picture("sea-won");
        boris.picture("sea-lost");
        vera.picture("sea-watched");
        vera.click("backButton");
        vera.arrive("chatScreen");
        // The pill leads to a running game, so it has to be gone from the chat once the battle is
        // over, for a spectator too.
        QVERIFY(!vera.shows("gamePill"));
    }

    void theSampleServicePlaysToTheEnd()
    {
        // From here on the service itself makes the moves of Boris, and of nobody else. That has
        // to be set before the game is created, so that his fleet is placed as well.
        m_service->with([&](standin::World &world) { world.games->isPlayed = [this](standin::Id user) { return user == m_boris; }; });
        const standin::Id game = create({m_anna, m_boris});
        PlayersWindow anna(*m_service, m_anna);
        anna.openFromHub(game, "placementScreen");
        anna.click("shuffleFleet");
        anna.click("fleetReady");
        anna.arrive("battleScreen");
        // The cell has no step here, because a round may only wait for Boris. The test for a
        // failure is needed since fire() returns only from itself when it fails, and the loop
        // would otherwise go on with a game that no longer advances.
        for (int cell = 0; gameOfGroup(m_anna)["status"] != "finished" && !QTest::currentTestFailed();) {
            const BattleView view{BattleState::fromJson(gameOfGroup(m_anna)), m_anna, {}};
            if (!view.isMyTurn()) {
                // Boris moves by the service's clock, so time has to pass for him. The state is
                // read anew in the next round.
                m_service->passTime(1s);
                continue;
            }
            QTRY_COMPARE(anna.text("turnBanner"), myTurn);
            settle();
            // Walks the upper sector row by row, eight cells to a row: cell 10 is column 2, row 1.
            // The view wants the service's coordinates, hence flipped(), while fire() below taps
            // the shown cell. A cell just shot at is no longer open, so the next round steps past
            // it.
            while (view.target(view.flipped({cell % 8, cell / 8})) != BattleView::Target::open)
                ++cell;
            fire(anna, {cell % 8, cell / 8});
        }
        QTRY_VERIFY(!anna.shows("fireButton"));
        // Either side may win, as Boris's shots are not fixed by the test. The service's winner
        // decides which banner is right.
        QCOMPARE(anna.text("turnBanner"), gameOfGroup(m_anna)["winner_id"] == m_anna ? "🏆 Победа! Море твоё" : "💥 Партия окончена — победил Борис");
        anna.picture("sea-against-the-service");
    }

    void theSampleWorldsBattleWaitsForItsPlayer()
    {
        standin::Service service;
        service.start();
        standin::addSampleWorld(service);
        standin::addSampleGames(service);
        // Kept in a variable because these people act only as long as the object lives. It is
        // declared after the service and so destroyed before it.
        const auto people = service.with([](standin::World &world) { return std::make_unique<standin::LivelyPeople>(world); });
        // The others get five seconds in steps of one to do what they do. The battle must still be
        // waiting for its player afterwards, or the sample would open on somebody else's turn.
        for (int second = 0; second < 5; ++second)
            service.passTime(1s);
        const standin::Id me = service.with([](standin::World &world) { return world.users.begin()->first; });
        PlayersWindow anna(service, me);
        anna.openFromHub(service.call(me, "GET", "/games/mine").array().at(0)["id"].toInteger(), "fireButton");
        QCOMPARE(anna.text("turnBanner"), myTurn);
        anna.picture("sea-sample");
    }

    void aFleetIsPlacedByHand_data() { WindowLook::addRows(); }
    void aFleetIsPlacedByHand()
    {
        const standin::Id game = create({m_boris, m_anna});
        PlayersWindow anna(*m_service, m_anna, WindowLook::ofRow());
        anna.openFromHub(game, "placementScreen");
        anna.picture("sea-placing-empty");
        // Lays all but the last ship, so that the button can be seen to stay disabled with a fleet
        // that is not complete. The tray is clicked only if no ship of this length is picked yet.
        for (const PlacedShip &ship : fleet.first(6)) {
            if (!anna.driver().item(QString("trayShip%1").arg(ship.len)).property("isPicked").toBool())
                anna.click("trayShip", ship.len);
            anna.tap({ship.x, ship.y});
        }
        QVERIFY(!anna.driver().item("fleetReady").isEnabled());
        anna.tap({4, 1});                                   // at the corner of another
        anna.picture("sea-placing-refused");
        // The refused tap has left the ship picked, so it can be laid here without going back to
        // the tray. It lies in the wrong place on purpose and is dragged to the right one below.
        anna.tap({7, 7});

        QWindow *window = anna.stage.window.get();
        // Three tenths of a cell to the right and down, 9 pixels if a cell is 30 wide. The drop
        // thus misses the middle of the cell and must still snap to it.
        const QPointF nearCorner = QPointF(0.3, 0.3) * anna.board().rectOf({}).width();
        // The drag is made of single mouse events, as a picture is wanted while the ship hangs
        // between two places.
        QTest::mousePress(window, Qt::LeftButton, {}, anna.placeOf({7, 7}).toPoint());
        QTest::mouseMove(window, (anna.placeOf({5, 6}) + nearCorner).toPoint());
        anna.picture("sea-placing-dragged");
        QTest::mouseMove(window, (anna.placeOf({2, 7}) + nearCorner).toPoint());
        QTest::mouseRelease(window, Qt::LeftButton, {}, (anna.placeOf({2, 7}) + nearCorner).toPoint());
        anna.click("neutralShip");
        anna.picture("sea-placing-done");

        // Only the first sending fails. The second click sends again with nothing placed anew, so
        // the comparison with the whole fleet below also shows that the failure has not cost a
        // ship.
        m_service->on("POST", "/games/*/placement").once().answer(503);
        anna.click("fleetReady");
        QTRY_COMPARE(anna.stage.toast(), "Не удалось отправить расстановку — попробуй ещё");
        anna.click("fleetReady");
        anna.arrive("battleScreen");
        const BattleState state = BattleState::fromJson(gameOfGroup(m_anna));
        QCOMPARE(state.myShips, fleet);
        // The neutral ship was clicked before the fleet was sent, and the battle has to come out
        // without one.
        QVERIFY(!state.myNeutralShip);
        anna.driver().press(Qt::Key_Escape);
        anna.arrive("gamesButton");                         // the placement is not below it
    }

    // In both rows the first sending ends without an answer and the placement stays open. The
    // second click then sends a fleet that the service has no more use for, and must lead to the
    // battle and not to another error.
    void aFleetThatIsNoLongerAwaitedLeadsToTheBattle_data()
    {
        QTest::addColumn<bool>("isCancelled");
        QTest::addColumn<QString>("banner");
        QTest::newRow("its answer was lost") << false << "Ждём, пока все расставят корабли…";
        QTest::newRow("the game was cancelled") << true << "Партия отменена";
    }
    void aFleetThatIsNoLongerAwaitedLeadsToTheBattle()
    {
        QFETCH(bool, isCancelled);
        const standin::Id game = create({m_boris, m_anna});
        PlayersWindow anna(*m_service, m_anna);
        anna.openFromHub(game, "placementScreen");
        anna.click("shuffleFleet");
        m_service->on("POST", "/games/*/placement").once().dropAnswer();
        // Readings fail as well, or the client could find out by itself what has become of the
        // game. The rule has no once(), so it holds until it is removed.
        standin::Rule &unreadable = m_service->on("GET", "/games/*").answer(503);
        // Cancelled behind the open placement, after the window has read the game as one that
        // still awaits fleets.
        if (isCancelled)
            act(m_boris, game, "cancel");
        anna.click("fleetReady");
        QTRY_COMPARE(anna.stage.toast(), "Не удалось отправить расстановку — попробуй ещё");
        unreadable.remove();
        anna.click("fleetReady");
        anna.arrive("turnBanner");
        QTEST(anna.text("turnBanner"), "banner");
    }

    void aBattleOfThreeIsDrawn_data() { WindowLook::addRows({1100, 720}); }
    void aBattleOfThreeIsDrawn()
    {
        const standin::Id game = battle({m_anna, m_boris, m_vera});
        const QList<std::pair<standin::Id, QPoint>> moves{{m_anna, {12, 4}}, {m_anna, {13, 4}}, {m_anna, {13, 0}}, {m_anna, {18, 6}},
            {m_boris, {5, 3}}, {m_boris, {1, 2}}, {m_boris, {4, 16}}, {m_vera, {9, 3}}};
        // These go straight to the service before the window opens, so it has to draw a battle
        // from a single reading. Their order matters: whoever hits shoots again, and a cell
        // changed from a hit to a miss would pass the turn on too early for the shots after it.
        for (const auto &[player, cell] : moves)
            act(player, game, "shoot", {{"x", cell.x()}, {"y", cell.y()}});
        act(m_vera, game, "surrender");
        PlayersWindow anna(*m_service, m_anna, WindowLook::ofRow());
        anna.openFromHub(game, "fireButton");
        anna.tap({14, 0});
        anna.picture("sea-battle");

        // Twenty steps of the wheel are more than needed: the zoom has to stop at 4.
        anna.driver().turnWheel(anna.placeOf({14, 2}), 20);
        QCOMPARE(anna.board().zoom(), 4);
        anna.tap({15, 2});
        anna.picture("sea-battle-near");
        anna.click("fireButton");
        // Aimed at (14, 0) first and at (15, 2) after zooming, so the later tap has to win and be
        // read by the enlarged cells. With three players the shown cell is the stored one; nothing
        // is turned over.
        QTRY_COMPARE(BattleState::fromJson(gameOfGroup(m_anna)).shots.last().cell, QPoint(15, 2));
    }

    // Compares the window with the page painted in one go at the same zoom. That catches pieces
    // left stale, missing or shifted, whatever way the board keeps what it has drawn.
    void aZoomedBoardIsMovedWithoutBeingDrawnAgain()
    {
        const standin::Id game = battle({m_anna, m_boris, m_vera});
        PlayersWindow anna(*m_service, m_anna);
        anna.openFromHub(game, "fireButton");
        NotebookBoard &board = anna.board();
        // Has to be read before zoomBy(), while the board is at its plain size and place. Times 3
        // it is where the first cell lies on the enlarged page.
        const QPointF corner = board.rectOf({}).topLeft() * 3;      // of the cells, on the zoomed page
        const auto wrongPixels = [&] {                              // between header and buttons, against the page drawn at once
            QImage page(board.size().toSize() * 3, QImage::Format_RGB32);
            QPainter painter(&page);
            board.paint(painter);
            // How far the page is shifted in the window. If the first cell lies at (30, 300) on
            // the page and is shown at (-470, 0), pan is (-500, -300), and the window's pixel
            // (100, 200) is compared with (600, 500) of the page.
            const QPoint pan = (board.rectOf({}).topLeft() - corner).toPoint();
            const QImage shown = anna.stage.window->grabWindow();
            int wrong = 0;
            for (int y = 160; y < shown.height() - 80; ++y) {
                // Grey values may differ by up to 40 of 255, which leaves room for smoothed edges:
                // 200 against 165 passes, 200 against 150 counts as wrong.
                for (int x = 8; x < shown.width() - 8; ++x)
                    wrong += std::abs(qGray(shown.pixel(x, y)) - qGray(page.pixel(QPoint(x, y) - pan))) > 40;
            }
            return wrong;
        };
        board.zoomBy(3, board.rectOf({4, 4}).center());
        QCOMPARE(wrongPixels(), 0);

        const QSignalSpy repaints(&board, &NotebookBoard::changed);
        // Moving has to do with what is already drawn. The pixels must be right and the board must
        // not have announced a change.
        board.panBy({-500, -300});
        QCOMPARE(wrongPixels(), 0);
        QCOMPARE(repaints.size(), 0);

        act(m_anna, game, "shoot", {{"x", 9}, {"y", 3}});
        act(m_boris, game, "shoot", {{"x", 1}, {"y", 2}});          // out of view, on a piece that was drawn before
        QTRY_VERIFY(!repaints.isEmpty());
        settle();
        QCOMPARE(wrongPixels(), 0);
        // Back to where the second shot fell. A piece kept from before that shot would show up
        // here as wrong pixels.
        board.panBy({500, 300});
        QCOMPARE(wrongPixels(), 0);
    }

    void aDragMovesAZoomedBoardAndElseThePage()
    {
        const standin::Id game = battle({m_anna, m_boris});
        PlayersWindow anna(*m_service, m_anna);
        anna.openFromHub(game, "fireButton");
        // Twelve moves of 50 pixels with 16 ms between them, as a hand would do it, from 200 to
        // 800. The pause at the end lets a page that is leaving finish its way.
        const auto dragRight = [&] {
            QTest::mousePress(anna.stage.window.get(), Qt::LeftButton, {}, {200, 300});
            for (int x = 250; x <= 800; x += 50) {
                QTest::mouseMove(anna.stage.window.get(), {x, 300});
                pass(16);
            }
            QTest::mouseRelease(anna.stage.window.get(), Qt::LeftButton, {}, {800, 300});
            pass(600);
        };
        anna.driver().turnWheel({450, 300}, 20);
        const QPointF before = anna.placeOf({0, 0});
        dragRight();
        // The board follows the pointer by the whole distance, 800 - 200 = 600, with nothing lost
        // at the start of the drag.
        QCOMPARE((anna.placeOf({0, 0}) - before).toPoint(), QPoint(600, 0));
        // Zoomed out again, the same drag belongs to the page and takes it back to the list of
        // games.
        anna.driver().turnWheel({450, 300}, -20);
        dragRight();
        QVERIFY(!anna.shows("battleScreen") && anna.shows("gamesButton"));
    }

    void theKeyboardAloneAimsAndFires()
    {
        const standin::Id game = battle({m_anna, m_boris});
        PlayersWindow anna(*m_service, m_anna);
        anna.openFromHub(game, "fireButton");
        for (const Qt::Key key : {Qt::Key_Down, Qt::Key_Down, Qt::Key_Right, Qt::Key_Right})
            anna.driver().press(key);
        for (const bool isRepeated : {false, true}) {       // a held space bar aims, and that is all
            // The events are built by hand, because the second has to carry the mark of automatic
            // repetition.
            QKeyEvent space(QEvent::KeyPress, Qt::Key_Space, Qt::NoModifier, " ", isRepeated);
            QCoreApplication::sendEvent(anna.stage.window.get(), &space);
        }
        anna.driver().press(Qt::Key_Tab);
        anna.picture("sea-keyboard");
        anna.driver().press(Qt::Key_Return);
        // One shot and not more: it comes from Return on the button, so neither space event has
        // fired.
        QTRY_COMPARE(shots(), 1);
        // Anna is the first player and aims near the top of her board, which is stored as row 18.
        QCOMPARE(BattleState::fromJson(gameOfGroup(m_anna)).shots.last().cell, QPoint(2, 18));
    }

    void shotsThatDoNotArriveAreTold()
    {
        const standin::Id game = battle({m_anna, m_boris});
        PlayersWindow anna(*m_service, m_anna);
        anna.openFromHub(game, "fireButton");
        anna.tap({3, 15});
        QCOMPARE(anna.stage.toast(), "Это твой сектор — по себе не бьём)");
        // The old toast has to go first. Two of the failures below have the same text, and the
        // later check would otherwise be content with the earlier toast. The button must still
        // offer to fire, as a failed shot keeps its aim.
        const auto fireAgain = [&] {
            anna.stage.look.toast.dismiss();
            pass(400);
            QCOMPARE(anna.text("fireButton"), "💥 Огонь!");
            anna.click("fireButton");
        };

        anna.tap({0, 7});
        // A refusal with a message is shown in the service's own words. A lost connection has
        // none, so the client's own text comes instead.
        m_service->on("POST", "/games/*/shoot").once().answer(422, QJsonObject{{"message", "Сейчас нельзя"}});
        fireAgain();
        QTRY_COMPARE(anna.stage.toast(), "Сейчас нельзя");
        m_service->on("POST", "/games/*/shoot").once().dropConnection();
        fireAgain();
        QTRY_COMPARE(anna.stage.toast(), "Выстрел не долетел — попробуй ещё");
        anna.picture("sea-shot-lost");
        // Neither the refused shot nor the one whose connection was dropped has reached the game.
        QCOMPARE(shots(), 0);

        // This one hits, but neither its answer nor its event comes: the next look at the game finds it.
        m_service->events("game.updated").leaveOut();
        m_service->on("POST", "/games/*/shoot").once().dropAnswer();
        fireAgain();
        QTRY_COMPARE(anna.stage.toast(), "Выстрел не долетел — попробуй ещё");
        // Long enough for the page to read the game again of its own accord. The shot is then on
        // the board, so its aim is dropped, and a tap on the same cell no longer chooses it.
        pass(10'000);
        QCOMPARE(anna.text("fireButton"), "Выбери клетку");
        QCOMPARE(shots(), 1);
        anna.tap({0, 7});
        QCOMPARE(anna.text("fireButton"), "Выбери клетку");
    }

    void aShotIsOverWhenTheBoardShowsIt()                   // however late its answer is
    {
        const standin::Id game = battle({m_anna, m_boris});
        PlayersWindow anna(*m_service, m_anna);
        anna.openFromHub(game, "fireButton");
        // The service carries out the shot but keeps back the answer, and on release breaks it off
        // before its first byte. The event about the shot thus arrives long before the request
        // fails.
        standin::Rule &late = m_service->on("POST", "/games/*/shoot").once().hold().breakAfter(0);
        anna.tap({0, 7});
        anna.click("fireButton");
        QTRY_COMPARE(anna.text("fireButton"), "Выбери клетку");
        anna.tap({1, 7});
        // Proves that the first request is still open while the next cell is already being aimed
        // at.
        QCOMPARE(late.waiting(), 1);
        late.release();
        pass(1000);
        // The failure comes for a shot the board has long shown, so the user must not be told that
        // it was lost.
        QCOMPARE(anna.stage.toast(), "");
        anna.click("fireButton");
        QTRY_COMPARE(shots(), 2);
    }

    void theBoardFollowsItsGameAlone()
    {
        const standin::Id game = battle({m_boris, m_vera});
        const QString path = QString("/games/%1").arg(game);
        PlayersWindow anna(*m_service, m_anna);
        anna.openChat(m_group);
        anna.driver().item("gamePill");
        // The tap on the pill reads the game before the battle page does. The first reading is let
        // through so that the page opens, and the page's own fails.
        standin::Rule &failing = m_service->on("GET", path).skip(1).answer(500);
        anna.click("gamePill");
        anna.arrive("battleNotLoaded");
        anna.picture("sea-not-loaded");
        failing.remove();
        // Each try lets a second pass before it looks, so the page gets its chance to read again
        // without a click.
        QTRY_COMPARE((pass(1000), anna.shows("turnBanner")), true);

        QSignalSpy repaints(&anna.board(), &NotebookBoard::changed);
        const int before = reads(game);
        // An event that names another game is ignored, while one without any game leads to a
        // reading, as it might concern this one. That reading brings nothing new and so must not
        // repaint the board.
        m_service->sendToChat(m_group, "game.updated", {{"game_id", game + 1}});
        QCOMPARE(reads(game), before);
        m_service->sendToChat(m_group, "game.anything", {});
        QCOMPARE(reads(game), before + 1);
        QCOMPARE(repaints.size(), 0);

        // Holds a reading begun before the surrender and releases it after the page has learned of
        // the end. The older answer must not bring the battle back.
        standin::Rule &slow = m_service->on("GET", path).once().hold();
        m_service->sendToChat(m_group, "game.anything", {});
        QTRY_COMPARE(slow.waiting(), 1);
        act(m_boris, game, "surrender");
        QTRY_VERIFY(!anna.shows("fireButton"));
        slow.release();                                     // it tells of a battle that goes on
        const int atTheEnd = reads(game);
        QVERIFY(!anna.shows("fireButton"));
        // A finished battle cannot change, so the page has stopped asking.
        pass(10'000);
        QCOMPARE(reads(game), atTheEnd);
    }

    void aPlayerMutesChatsAndSurrenders()
    {
        const standin::Id game = battle({m_boris, m_anna});
        PlayersWindow anna(*m_service, m_anna);
        anna.openFromHub(game, "fireButton");
        // The service fails to mute, and the user is told the opposite all the same: the choice
        // has to hold on this client, also after the page has been left and opened again.
        m_service->on("POST", "/games/*/mute").answer(500);
        anna.click("muteBattle");
        QTRY_COMPARE(anna.stage.toast(), "Уведомления об игре отключены");
        anna.click("backButton");
        anna.arrive("gamesButton");
        anna.openFromHub(game, "fireButton");
        QCOMPARE(anna.driver().item("muteBattle").property("icon"), "notifications_off");

        anna.click("battleChat");
        anna.arrive("chatScreen");
        const int readsBefore = reads(game);
        pass(20'000);
        QCOMPARE(reads(game), readsBefore);                 // nobody sees the board
        anna.driver().press(Qt::Key_Escape);                // a chat doesn't take it, and it must not reach the page below
        pass(600);
        // The place is taken while the button is still there, as the second click falls when the
        // page is already leaving. That click must not go through to the battle and close it too.
        const QPointF back = anna.driver().placeOf("chatBackButton");
        anna.driver().clickAt(back);
        anna.driver().clickAt(back);                        // on a page that is going already
        anna.arrive("battleScreen");

        const auto surrender = [&](const char *answer) {
            anna.click("surrenderBattle");
            anna.picture("sea-surrender");
            anna.click(answer);
            pass(300);
        };
        surrender("cancelButton");
        // Cancelling the question must not send anything.
        QVERIFY(m_service->requests("POST", "/games/*/surrender").isEmpty());
        m_service->on("POST", "/games/*/surrender").once().answer(404);
        surrender("confirmButton");
        QCOMPARE(anna.stage.toast(), "Сервер пока не умеет принимать капитуляцию — ТЗ у бэкенда");
        anna.stage.look.toast.dismiss();
        // The surrender counts at once, but its answer breaks off only after the banner has
        // changed. The late failure must then stay unspoken, as with a late shot.
        standin::Rule &late = m_service->on("POST", "/games/*/surrender").hold().breakAfter(0);
        surrender("confirmButton");
        QTRY_COMPARE(anna.text("turnBanner"), "💥 Партия окончена — победил Борис");
        late.release();
        pass(1000);
        QCOMPARE(anna.stage.toast(), "");
    }

    // With three players the battle goes on after one has given up, so there is no final banner to
    // rely on. That the button is gone, without a toast, shows that the page has found out for
    // itself.
    void oneOfThreeGivesUpWithoutAnAnswer()
    {
        const standin::Id game = battle({m_boris, m_anna, m_vera});
        PlayersWindow anna(*m_service, m_anna);
        anna.openFromHub(game, "fireButton");
        m_service->on("POST", "/games/*/surrender").once().dropAnswer();
        anna.click("surrenderBattle");
        anna.click("confirmButton");
        QTRY_VERIFY(!anna.shows("surrenderBattle"));
        pass(1000);
        QCOMPARE(anna.stage.toast(), "");
    }

    // The three failures end differently: an unreadable game gives the client's own text, a
    // refusal gives the service's message, and a failed acceptance does not keep the user from
    // placing the fleet.
    void anInvitationThatCannotBeTaken_data()
    {
        QTest::addColumn<QString>("call");
        QTest::addColumn<int>("status");
        QTest::addColumn<QString>("toast");                 // none: the placement opens
        QTest::newRow("unreadable") << "GET /games/*" << 500 << "Не удалось открыть партию";
        QTest::newRow("refused") << "POST /games/*/accept" << 409 << "Поздно";
        QTest::newRow("failed") << "POST /games/*/accept" << 500 << "";
    }
    void anInvitationThatCannotBeTaken()
    {
        QFETCH(QString, call);
        QFETCH(int, status);
        QFETCH(QString, toast);
        const standin::Id game = create({m_boris, m_anna});
        PlayersWindow anna(*m_service, m_anna);
        // Waits until the invitation is on the screen, so that the failing rule meets the click
        // and not the first loading.
        anna.driver().item("inviteMark");
        m_service->on(call.section(' ', 0, 0), call.section(' ', 1)).answer(status, QJsonObject{{"message", "Поздно"}});
        anna.click("gamesButton");
        anna.click("hubGame", game);
        pass(600);
        QCOMPARE(anna.stage.toast(), toast);
        QCOMPARE(anna.shows("placementScreen"), toast.isEmpty());
    }

    // Twice an answer is held until the user has gone elsewhere, first for opening a game and then
    // for sending a fleet. Neither may open a page over the one chosen meanwhile.
    void lateAnswersLeaveTheUserWhereTheyAre()
    {
        const standin::Id game = create({m_boris, m_anna});
        const standin::Id talk = m_service->personalChat(m_anna, m_vera);
        m_service->write(m_vera, talk, "привет");
        PlayersWindow anna(*m_service, m_anna);
        anna.openChat(m_group);
        anna.driver().item("gamePill");
        standin::Rule &reading = m_service->on("GET", QString("/games/%1").arg(game)).once().hold();
        anna.click("gamePill");
        QTRY_COMPARE(reading.waiting(), 1);
        anna.openChat(talk);
        reading.release();
        pass(600);
        QVERIFY(!anna.shows("placementScreen"));

        anna.openFromHub(game, "placementScreen");
        standin::Rule &sending = m_service->on("POST", "/games/*/placement").hold();
        anna.click("shuffleFleet");
        anna.click("fleetReady");
        QTRY_COMPARE(sending.waiting(), 1);
        anna.click("backButton");
        sending.release();
        pass(1000);
        QVERIFY(!anna.shows("battleScreen"));
    }
};

QTEST_MAIN(SeaBattleTest)
#include "sea_battle_test.moc"
