/*
 * Plays the word game through its screen with simulated clicks, drags, wheel turns and keys, and
 * checks the texts, tiles and pages that result. A test that needs a game sets up an EruditChat
 * first and opens its windows over it, so a move made in one window reaches the others through the
 * shared service. Moves can also go straight to the chat, and refusals, lost connections or held
 * answers are put on the service's routes. Answers arrive later, so their effects are awaited with
 * the QTRY macros, while pass() gives animations and timers their time.
 */
#include "erudit_window.h"
#include "games/words/look/erudit_painter.h"

#include <QKeyEvent>

using namespace std::chrono_literals;

namespace {

// By hand a move takes dozens of frames: only a player's first is made so, and those that ask for a blank's letter.
void makeBestMove(EruditWindow &player)
{
    // A reference, so the last check below reads the score after the move, while scoreBefore keeps
    // the old number.
    const EruditState &state = player.scene().state;
    // The word list must be loaded by now; the constructor of EruditWindow waits for that.
    const auto best = findBestMoves(state.board, state.boardSize, player.providers.all.games.dictionary.allWords().value(), state.rack);
    // With no word to lay the turn is passed through the menu, which keeps the calling loop
    // moving. The score checks below don't apply then.
    if (best.isEmpty())
        return player.choose("eruditPassRow");
    const int scoreBefore = state.player(player.account.user)->score;
    // A score of 0 also covers a player who has so far only passed.
    const bool isByHand = scoreBefore == 0 || std::ranges::any_of(best[0].tiles, &EruditTile::blank);
    if (isByHand)
        player.lay(best[0].tiles);
    else
        layByTaps(*player.game().rack(), best[0].tiles);
    // The button must promise the score that the search worked out: 12 points read as "ХОДИТЬ
    // +12", with two spaces. It is checked before playing, while the tiles are still pending.
    QCOMPARE(player.text("eruditMainButton"), QString("ХОДИТЬ  +%1").arg(best[0].score));
    if (isByHand)
        player.play();
    else
        player.game().moves()->playWord();
    settle();
    QTRY_COMPARE(state.player(player.account.user)->score, scoreBefore + best[0].score);
}

// Counts the requests to paint and draws nothing, so a test can tell whether a change made the
// board repaint.
class CountingPainter : public EruditPainter
{
public:
    using EruditPainter::EruditPainter;
    void paint(QPainter *) override { ++count; }
    // Atomic because Qt Quick may paint on its render thread while the test reads the count on its
    // own.
    std::atomic<int> count = 0;
};

} // namespace

// Qt Test runs the private slots as tests, except looks_data(), which supplies the rows that
// looks() is run with.
class EruditScreenTest : public QObject
{
    Q_OBJECT

private slots:
    void twoPlayToTheRematchWhileAThirdWatches()
    {
        EruditChat family;
        EruditWindow anna(family, family.anna), boris(family, family.boris, {{420, 720}, false}), clara(family, family.clara, {{420, 640}});
        // Anna has to come first: enterBy() stores the new game's id in family.game, and Clara
        // opens the game by that id.
        anna.enterBy({"eruditCardButton", QString("opponent%1").arg(family.boris), "createGame"});
        QCOMPARE(anna.text("eruditGathering"), "⏳ Собираем игроков — 1 из 2");
        QCOMPARE(anna.text("eruditAwaited"), "Ждём: Борис");
        // The rack is fixed because the words below are laid from it: К, О, Т, И, К are used, С
        // and the blank stay. Laying a letter the rack lacks would run letterFor() past its end.
        family.table().deal(family.anna, "КОТИКС*");
        family.table().shrinkBag(5);
        boris.enterBy({"eruditCardButton"});
        clara.entries().openGameSpectator(family.chat, family.game, "erudit");
        pass(600);
        QCOMPARE(clara.text("eruditWatching"), "Ты смотришь партию · ходит Анна");
        // A watcher gets the board and the line saying whose turn it is, but no rack.
        QVERIFY(!clara.driver().find("eruditRack"));

        // The next move is refused by the service, though the word itself is good. The letters
        // must stay on the board after that, since the next step adds to them.
        family.service.on("POST", "/games/*/move").once().answer(422, QJsonObject{{"message", "word_not_in_dictionary"}});
        anna.lay(across(5, 4, "КОТ"));
        anna.play();
        QTRY_COMPARE(anna.stage.toast(), "Такого слова нет в словаре: КОТ");
        anna.driver().picture("erudit-game-1-refused");
        // КОТ covers columns 4 to 6 of row 5, so ИК at columns 7 and 8 makes it КОТИК without
        // laying the first three again.
        anna.lay(across(5, 7, "ИК"));
        anna.stage.look.toast.dismiss();
        auto &lost = family.service.on("POST", "/games/*/move").dropConnection();
        anna.play();
        QTRY_COMPARE(anna.stage.toast(), "Нет связи. Принят ли ход, будет видно, когда она вернётся");
        // Must go before the next play(), or that one would lose its connection too. The word is
        // still pending, so it is sent again without being laid anew.
        lost.remove();
        anna.driver().picture("erudit-game-2-lost-connection");
        anna.stage.look.toast.dismiss();
        anna.play();
        // Checked in Clara's window, so the move has passed through the service to somebody who
        // didn't make it.
        QTRY_COMPARE(clara.scene().state.board, across(5, 4, "КОТИК"));
        pass(300);
        anna.driver().picture("erudit-game-3-played");

        // A failed check inside makeBestMove() returns from that function alone, so the loop has
        // to ask for failure itself or it might never end.
        while (!family.table().isOver() && !QTest::currentTestFailed()) {
            EruditWindow &player = family.table().turn() == family.anna ? anna : boris;
            // The table knows of the new turn before the player's window does; acting earlier
            // would meet a window still waiting.
            QTRY_VERIFY(player.scene().canAct());
            makeBestMove(player);
        }
        // The three windows learn of the end separately, so all are awaited before their states
        // are compared.
        QTRY_VERIFY(anna.scene().isFinished() && boris.scene().isFinished() && clara.scene().isFinished());
        QCOMPARE(anna.scene().state.board, boris.scene().state.board);
        QCOMPARE(clara.scene().state.players, boris.scene().state.players);
        pass(1200);
        anna.driver().picture("erudit-game-4-end");
        QVERIFY(!clara.driver().item("eruditRematchButton").isEnabled());
        clara.driver().click("eruditSeeBoardButton");
        QCOMPARE(clara.text("eruditWatching"), "Партия завершена");
        clara.driver().picture("erudit-game-5-watched");

        // The first request for a rematch opens a gathering, and the second has to join it. The
        // equal ids below prove that Anna didn't start another game of her own.
        boris.driver().click("eruditRematchButton");
        QTRY_VERIFY(boris.scene().isGathering());
        anna.driver().click("eruditRematchButton");
        QTRY_VERIFY(anna.scene().canPlay() && boris.scene().canAct());
        QCOMPARE(anna.scene().state.id, boris.scene().state.id);
        pass(600);
        // One page means that the rematch took the place of the finished game and wasn't stacked
        // on top of it.
        QCOMPARE(anna.stage.look.navigator.pages()->rowCount(), 1);
        boris.driver().picture("erudit-game-6-rematch");
    }

    void aWholeGameAgainstTheRobot()
    {
        EruditChat family;
        EruditWindow anna(family, family.anna, {{420, 640}});
        anna.enterBy({"eruditCardButton", "practiceGame"});
        while (!family.table().isOver() && !QTest::currentTestFailed()) {
            settle();
            // A plain check and no waiting: while the robot is to move, the round just lets a
            // second pass on the service.
            if (anna.scene().canAct())
                makeBestMove(anna);
            family.service.passTime(1s);
        }
        QTRY_VERIFY(anna.scene().isFinished());
        pass(1200);
        anna.driver().picture("erudit-robot-end");
        anna.driver().click("eruditRematchButton");
        // Against the robot there is nobody to gather, so the rematch must come up with Anna able
        // to move on an empty board.
        QTRY_VERIFY(anna.scene().canAct());
        QVERIFY(anna.scene().state.board.isEmpty() && anna.scene().state.players[1].isRobot());
    }

    void aGameIsCancelledOrGivenUp()
    {
        EruditChat family;
        EruditWindow anna(family, family.anna, {{420, 640}});
        // Whoever is first in the list may cancel the invitation: here that is Boris, so Anna has
        // no such button. In the next part she is first and has it.
        family.invite({family.boris, family.anna, family.clara});
        anna.openGame(family.game);
        QVERIFY(!anna.driver().find("eruditCancelButton"));
        family.act(family.boris, "cancel");
        QCOMPARE(anna.text("eruditFinaleTitle"), "Партия отменена");
        anna.driver().click("eruditLeaveButton");
        QTRY_VERIFY(!anna.driver().find("eruditScreen"));

        family.invite({family.anna, family.boris});
        anna.openGame(family.game);
        anna.driver().click("eruditCancelButton");
        pass(220);
        // The answer to the cancellation is held back until release(), so that it arrives when the
        // demo already lies over the cancelled game. It must not close the demo.
        auto &slow = family.service.on("POST", "/games/*/cancel").hold();
        anna.driver().click("confirmButton");
        anna.openGame(-1);                                  // another page comes over it before the answer
        slow.release();
        settle();
        QVERIFY(anna.scene().isDemo);
        anna.driver().click("backButton");
        // An index of -1 means no page is left: going back from the demo doesn't bring up the
        // cancelled game, which has gone from beneath it.
        QTRY_COMPARE(anna.stage.look.navigator.topIndex(), -1);

        family.begin({family.anna, family.boris});
        anna.openGame(family.game);
        anna.choose("eruditSurrenderRow");
        anna.driver().click("confirmButton");
        QCOMPARE(anna.text("eruditFinaleTitle"), "Победил Борис");
        QCOMPARE(anna.text("eruditReward"), "+30 🪙  ·  баланс 130 🪙");
        anna.driver().press(Qt::Key_Escape);
        QCOMPARE(anna.stage.look.navigator.topIndex(), -1);
    }

    void aRematchGivesWayToTheChatsSeaBattle()
    {
        EruditChat family;
        EruditWindow anna(family, family.anna, {{420, 640}});
        family.begin({family.anna, family.boris});
        family.act(family.boris, "surrender");
        // The invitation to the other game comes before Anna asks for her rematch, so her button
        // has to lead to that game's placement screen instead of a new word game.
        family.inviteToBattle({family.boris, family.anna});
        anna.openGame(family.game);
        anna.driver().click("eruditRematchButton");
        anna.driver().item("placementScreen");
        QTRY_COMPARE(anna.stage.look.navigator.pages()->rowCount(), 1);
    }

    void tilesGoBetweenRackAndBoard()
    {
        EruditChat family;
        EruditWindow anna(family, family.anna);
        // The id -1 opens the demo, which needs no game in the chat. Its rack has Т at index 1 and
        // the blank at index 6, and the steps below rely on that.
        anna.openGame(-1);
        anna.driver().clickAt(anna.letter(1));
        anna.driver().clickAt(anna.cell(5, 5));
        // The tile just laid at (5, 5) can still be moved by a click on another cell, so one Т is
        // pending, at (6, 7), and not two.
        anna.driver().clickAt(anna.cell(6, 7));
        QCOMPARE(anna.hand().pending(), across(6, 7, "Т"));
        anna.carry(anna.cell(6, 7), anna.cell(2, 2));
        // Looked at before the release: the carried tile's centre must be within 7 pixels of the
        // pointer, adding the distances across and down.
        QVERIFY((anna.placeOf("eruditCarriedTile") - anna.cell(2, 2)).manhattanLength() <= 7);
        anna.driver().picture("erudit-dragging");
        QTest::mouseRelease(anna.stage.window.get(), Qt::LeftButton, {}, anna.cell(2, 2));
        QCOMPARE(anna.hand().pending(), across(2, 2, "Т"));
        // A player's plate is neither board nor rack, so the tile returns to the cell it came
        // from. Dropped on the main button, further down, it goes back to the rack.
        anna.drag(anna.cell(2, 2), anna.placeOf("eruditPlayer0"));
        QCOMPARE(anna.hand().pending(), across(2, 2, "Т"));
        anna.drag(anna.cell(2, 2), anna.placeOf("eruditMainButton"));
        QVERIFY(anna.hand().pending().isEmpty() && !anna.driver().find("eruditCarriedTile"));

        anna.drag(anna.letter(6), anna.cell(6, 7));
        anna.driver().item("eruditBlankЯ");
        // Closing the choice of a letter takes the blank back: a blank without a letter must not
        // stay pending.
        anna.driver().press(Qt::Key_Escape);
        pass(200);
        QVERIFY(anna.hand().pending().isEmpty());

        // Remembered before the drag, because letter(2) follows its tile, which moves when the
        // first one is dropped there.
        const QPoint third = anna.letter(2);
        anna.drag(anna.letter(0), third);
        pass(400);
        QCOMPARE(anna.letter(0), third);

        const QPoint corner = anna.cell(10, 10);
        anna.driver().turnWheel(anna.cell(5, 5), 4);
        // Taken after zooming and before the drag, so the later comparison measures the board's
        // shift alone. An empty cell is dragged by 60 pixels, and more than 30 of them must show.
        const QPoint before = anna.cell(4, 6);
        QVERIFY(anna.cell(10, 10).x() > corner.x() + 100);
        anna.drag(anna.cell(4, 4), anna.cell(4, 4) + QPoint(60, 40));
        QVERIFY(anna.cell(4, 6).x() > before.x() + 30);
        anna.lay(across(4, 6, "Ч"));
        anna.drag(anna.cell(4, 6), anna.cell(4, 4));        // the tile moves, not the board
        QCOMPARE(anna.hand().pending(), across(4, 4, "Ч"));
        pass(200);
        anna.driver().picture("erudit-zoomed");
        anna.driver().clickAt(anna.cell(4, 4));
        QVERIFY(anna.hand().pending().isEmpty());
    }

    void aCarriedLetterIsNotLaidAsAnother()
    {
        EruditChat family;
        EruditWindow anna(family, family.anna);
        anna.openGame(-1);
        anna.carry(anna.letter(1), anna.cell(2, 2));
        QVERIFY(anna.driver().find("eruditCarriedTile"));
        // A copy with another letter in the place being carried: Т was picked up, К now stands at
        // index 1. The release must lay neither of them.
        EruditState dealtAnew = anna.scene().state;
        dealtAnew.rack[1] = QStringLiteral("К");
        anna.game().table()->apply(dealtAnew);
        QTest::mouseRelease(anna.stage.window.get(), Qt::LeftButton, {}, anna.cell(2, 2));
        QVERIFY(anna.hand().pending().isEmpty());
    }

    void holdingTheCardOpensThePractice()
    {
        EruditChat family;
        EruditWindow anna(family, family.anna, {{420, 640}});
        // The press is tried on the card's button itself and on the card 50 pixels above it.
        for (const int aboveButton : {0, 50}) {
            anna.entries().showGamesSheet(family.chat);
            pass(250);
            const QPoint place = anna.driver().placeOf("eruditCardButton").toPoint() - QPoint(0, aboveButton);
            QTest::mousePress(anna.stage.window.get(), Qt::LeftButton, {}, place);
            // The game opens while the button is still held. The release comes after that and must
            // not act as a click that brings up or leaves open the sheet.
            anna.driver().item("eruditScreen");
            QTest::mouseRelease(anna.stage.window.get(), Qt::LeftButton, {}, place);
            pass(600);
            QCOMPARE(anna.text("eruditBagLine"), "осталось 71 буква · демо");
            QVERIFY(!anna.driver().find("eruditCardButton") && !anna.driver().find("practiceGame"));
            anna.driver().click("backButton");
            pass(600);
        }
    }

    void aHintLandsAlsoWhereItLayBefore()
    {
        EruditChat family;
        EruditWindow anna(family, family.anna, {{420, 640}});
        family.begin({family.anna, family.boris}, "ЩИ");
        anna.openGame(family.game);
        // Rack and board are unchanged the second time, so the hint goes to the cells where its
        // tiles already lie. Both must still be shown after the flight.
        for (int time = 0; time < 2; ++time) {
            anna.choose("eruditHintRow");
            QTRY_VERIFY(anna.game().hints()->isOnBoard());
            pass(800);
            QVERIFY(anna.driver().find("eruditLaid0") && anna.driver().find("eruditLaid1"));
        }
    }

    void aWordIsPlayedWithTheKeyboardAlone()
    {
        EruditChat family;
        EruditWindow anna(family, family.anna);
        family.begin({family.anna, family.boris}, "М*");
        anna.openGame(family.game);
        const auto press = [&](std::initializer_list<Qt::Key> keys) {
            for (const Qt::Key key : keys)
                anna.driver().press(key);
        };
        // Twelve steps at most, so a control that Tab can't reach fails a later check and doesn't
        // hang the test.
        const auto tabTo = [&](const QString &name) {
            for (int step = 0; step < 12 && !anna.driver().item(name).hasActiveFocus(); ++step)
                press({Qt::Key_Tab});
        };
        // In a window that isn't active no item has active focus, and tabTo() would never find its
        // target.
        QTRY_VERIFY(anna.stage.window->isActive());
        tabTo("eruditRack");
        press({Qt::Key_Return});
        // The last argument marks the key as auto-repeated, as when Return is held down after
        // picking a letter.
        QKeyEvent held(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier, "\r", true);      // it lays nothing yet
        QCoreApplication::sendEvent(anna.stage.window.get(), &held);
        // Return lays М at (5, 5), Right and Return take the blank, and Left goes to the cell (5,
        // 4), where the next Return lays it.
        press({Qt::Key_Return, Qt::Key_Right, Qt::Key_Return, Qt::Key_Left});
        anna.driver().picture("erudit-keyboard");
        press({Qt::Key_Return});
        anna.driver().type("у");
        QCOMPARE(anna.hand().pending(), across(5, 5, "М") + across(5, 4, "у"));
        tabTo("eruditMainButton");
        // The first Return asks for confirmation and the second gives it, like the two clicks in
        // play().
        press({Qt::Key_Return, Qt::Key_Return});
        QTRY_COMPARE(anna.scene().state.board.size(), 2);
        press({Qt::Key_Escape});
        QCOMPARE(anna.stage.look.navigator.topIndex(), -1);
    }

    void theQuestionGoesWhenItsMoveIsNoLongerPossible()
    {
        EruditChat family;
        EruditWindow anna(family, family.anna, {{420, 640}});
        family.begin({family.anna, family.boris});
        anna.openGame(family.game);
        anna.lay(across(5, 4, "КОТ"));
        anna.driver().click("eruditMainButton");
        // The question must outlast a long wait, so that its going afterwards can be put down to
        // the pass alone.
        pass(11'000);
        QVERIFY(anna.driver().find("eruditConfirmWord"));
        family.pass(family.anna);                           // on her phone
        QTRY_VERIFY(!anna.driver().find("eruditConfirmWord"));
    }

    void aFlingFromTheEdgeGoesBack()
    {
        EruditChat family;
        EruditWindow anna(family, family.anna, {{380, 640}});
        anna.openGame(-1);
        const Navigator &navigator = anna.stage.look.navigator;
        // Starts 12 pixels from the left edge but on the rack, where the drag has to carry a
        // letter and not go back.
        anna.drag({12, anna.letter(0).y()}, anna.cell(9, 9));
        QCOMPARE(anna.hand().pending().size(), 1);
        anna.choose("eruditHistoryRow");
        anna.carry({12, 300}, {200, 300});
        pass(200);                                          // who has paused flings nothing
        QTest::mouseRelease(anna.stage.window.get(), Qt::LeftButton, {}, {200, 300});
        QVERIFY(anna.game().table()->movesOpen());
        // The same path without the pause closes the list of moves and leaves the game's page,
        // index 0, open.
        anna.drag({12, 300}, {200, 300});
        QVERIFY(!anna.game().table()->movesOpen() && navigator.topIndex() == 0);
        pass(700);
        // Closing the panel has to give the focus back to this item, or keyboard users would lose
        // their place.
        const QQuickItem *focusBefore = anna.stage.window->activeFocusItem();
        anna.choose("eruditHistoryRow");
        QVERIFY(anna.driver().item("eruditMovesPanel").hasActiveFocus());
        anna.driver().press(Qt::Key_Escape);
        QVERIFY(!anna.game().table()->movesOpen() && navigator.topIndex() == 0);
        QCOMPARE(anna.stage.window->activeFocusItem(), focusBefore);
        pass(700);
        // The window is 380 wide, so 368 is 12 pixels from the right edge. With no panel open, the
        // fling closes the game itself.
        anna.drag({368, 300}, {200, 300});
        QCOMPARE(navigator.topIndex(), -1);
    }

    void theBoardIsPaintedOnlyWhenItHasChanged()
    {
        Stage stage("Item {}", {400, 500});
        CountingPainter board(stage.window->contentItem());
        EruditScene scene;
        // Sets scene and cell again, forces a frame by grabbing the window, and returns the
        // paintings since the last call, resetting the count.
        const auto paintingsFor = [&] {
            board.setScene(scene);
            board.setCell(20);
            stage.window->grabWindow();
            return board.count.exchange(0);
        };
        QCOMPARE(paintingsFor(), 1);
        // Turn, rack and position change nothing that is painted on the board, and setting the
        // same cell size again doesn't either.
        scene.state.currentTurnUserId = 2;
        scene.state.rack = rackOf("КОТ");
        board.setX(30);
        QCOMPARE(paintingsFor(), 0);
        scene.state.board = across(5, 4, "КОТ");
        QCOMPARE(paintingsFor(), 1);
    }

    void looks_data()
    {
        QTest::addColumn<WindowLook>("look");
        QTest::newRow("wide-dark") << WindowLook{{1100, 760}, true};
        QTest::newRow("wide-light") << WindowLook{{1100, 760}, false};
        QTest::newRow("narrow-dark") << WindowLook{{380, 500}, true};
        QTest::newRow("narrow-light") << WindowLook{{380, 760}, false};
    }
    void looks()
    {
        EruditChat family;
        EruditWindow anna(family, family.anna, WindowLook::ofRow());
        const auto picture = [&](const char *what) { anna.driver().picture(QString("erudit-%1-%2").arg(QTest::currentDataTag(), what)); };
        const auto dismiss = [&] {
            anna.driver().press(Qt::Key_Escape);
            pass(400);
        };
        anna.openGame(999'999);
        picture("error");
        dismiss();
        const bool isDark = WindowLook::ofRow().isDark;
        const QList<standin::Id> all{family.anna, family.boris, family.clara, family.denis};
        // Dark rows show two players and light ones four; the middle cell changes with that from 5
        // to 7.
        const QList<standin::Id> players = isDark ? all.first(2) : all;
        const int middle = isDark ? 5 : 7;
        family.invite(players);
        anna.openGame(family.game);
        picture("gathering");

        for (const standin::Id player : players)
            family.act(player, "accept");
        // With a middle of 5, ПОЧТА lies in row 5, columns 3 to 7, its О a blank. РЕК then fills
        // rows 2 to 4 of column 7 and ends on the А, making РЕКА.
        family.play(family.anna, across(middle, middle - 2, "ПоЧТА"));
        family.play(family.boris, down(middle - 3, middle + 2, "РЕК"));
        family.table().deal(family.anna, "ЩИТОК*С");
        // Brings the turn back to Anna. With two players the list is empty and it is hers already.
        for (const standin::Id player : players.mid(2))
            family.pass(player);
        // The moves above went past her window, which has to fetch them before tiles are laid.
        resultOf(anna.game().table()->refresh());
        // Placed under the Т of ПОЧТА, these letters read ТОКЩ, which isn't a word.
        anna.lay(down(middle + 1, middle + 1, "ОКЩ"));
        pass(450);
        QVERIFY(anna.text("eruditStatus").startsWith("Слова «ТОКЩ» нет · "));
        picture("unknown-word");
        // Takes the three tiles back; the rack has a single О and a single К, and the next line
        // needs both.
        anna.driver().click("eruditThirdButton");
        anna.lay(down(middle + 1, middle + 1, "ОК"));
        // In ЩИТОК*С index 5 is the blank, and letters already laid keep their index.
        anna.driver().clickAt(anna.letter(5));
        pass(200);
        picture("known-word");
        anna.driver().clickAt(anna.cell(middle + 3, middle + 1));
        pass(300);
        picture("blank");
        dismiss();
        anna.driver().click("eruditMainButton");
        pass(220);
        picture("confirm");
        dismiss();

        anna.driver().click("eruditMenuButton");
        pass(220);
        picture("menu");
        anna.driver().click("eruditHintRow");
        // The hint is on the board before its tiles have finished flying, so a picture taken soon
        // after shows them in flight.
        QTRY_VERIFY(anna.game().hints()->isOnBoard());
        pass(450);
        picture("hint-flying");
        pass(1000);
        QVERIFY(anna.text("eruditHintLine").endsWith("1 из 20"));
        picture("hint");
        anna.driver().click("eruditHintAfter");
        QVERIFY(anna.text("eruditHintLine").endsWith("2 из 20"));
        anna.choose("eruditExchangeRow");
        anna.driver().clickAt(anna.letter(0));
        anna.driver().clickAt(anna.letter(3));
        pass(200);
        picture("exchange");
        anna.driver().click("eruditMainButton");
        anna.choose("eruditHistoryRow");
        pass(650);
        picture("moves");
        anna.driver().click("backButton");

        anna.choose("eruditDictionaryRow");
        anna.driver().type("кот");
        QCOMPARE(anna.text("eruditLookupLine"), "«КОТ» — есть такое слово!");
        // Added to the text already there, it gives КОТЩ, an unknown word that can be proposed.
        anna.driver().type("щ");
        pass(400);
        picture("dictionary");
        anna.driver().click("eruditProposeButton");
        QTRY_COMPARE(anna.stage.toast(), "Заявка отправлена — слово рассмотрят");
        anna.stage.look.toast.dismiss();
        pass(300);
        anna.choose("eruditSurrenderRow");
        picture("surrender");
        dismiss();
        // Anna has dismissed her own question; the others give up, which leaves her the winner and
        // brings the finale.
        for (const standin::Id player : players.mid(1))
            family.act(player, "surrender");
        anna.driver().item("eruditFinale");
        pass(1300);
        picture("finale");
    }
};

QTEST_MAIN(EruditScreenTest)
#include "erudit_screen_test.moc"
