/*
 * Checks the client's side of sea battle: how it reads the service's JSON, how a fleet is drafted,
 * what counts as sunk, what a viewer may aim at and what the banner says. Most tests parse short
 * JSON with read() into a BattleState, or start from duel(), a fixed game of users 1 and 2. Table
 * tests pair a _data slot with the slot that fetches its rows. The last test joins the parts: it
 * plays whole seeded battles against a service object in memory and compares what the client
 * concludes with what was placed.
 */
#include "games/notebook/notebook_style.h"
#include "games/sea_battle/battle_look.h"
#include "games/sea_battle/rules/fleet_draft.h"
#include "games/sea_battle/rules/sunk_ships.h"
#include "service/games/sea_battle.h"
#include "utils/json.h"

#include <QTest>

using Ships = QList<PlacedShip>;
using Cells = QList<QPoint>;

namespace {

// With single quotes, for the eye.
BattleState read(QByteArray text)
{
    // Each single quote becomes a double one, so the text can't hold a real apostrophe. A
    // backslash before a quote survives: \' turns into \", which is how some rows carry JSON
    // inside a JSON string.
    QJsonParseError error;
    const QJsonObject answer = QJsonDocument::fromJson(text.replace('\'', '"'), &error).object();
    // A typo in a test's own JSON aborts the run here. Otherwise it would arrive as an empty
    // object, which fromJson accepts, and the test would quietly check the defaults.
    if (error.error != QJsonParseError::NoError)
        qFatal("no JSON: %s", text.constData());
    return BattleState::fromJson(answer);
}

BattleView duel(qint64 viewer)
{
    // User 1 has the sector at (0, 0) and user 2 the one at (0, 12). Any other viewer, such as 3,
    // is a spectator.
    return {read("{'board_width': 8, 'board_height': 20, 'current_turn_user_id': 1,"
                 " 'players': [{'user_id': 1, 'quadrant': 0}, {'user_id': 2, 'quadrant': 1}]}"), viewer, {}};
}

FleetDraft draftWith(const QList<std::pair<int, QPoint>> &taps)
{
    // Cells are relative to the player's own sector. The result of tap() is dropped, so a ship
    // that finds no place is simply absent from the draft; the callers choose cells where each one
    // fits.
    FleetDraft draft;
    for (const auto &[length, cell] : taps) {
        if (draft.trayPick() != length)
            draft.pick(length);
        draft.tap(cell);
    }
    return draft;
}

}

// Qt Test runs each private slot as a test, except those ending in _data, which fill the table for
// the slot of the same name. QTEST compares a value with the named column of the current row.
class SeaBattleRulesTest : public QObject
{
    Q_OBJECT

private slots:
    void sectorsAreWhereTheServiceSays_data()
    {
        QTest::addColumn<QByteArray>("answer");
        QTest::addColumn<Cells>("origins");
        // The fallback: four sectors, one in each corner, with gaps of four cells between them.
        // Only the exact size 8 by 20 gives two sectors instead; 8 by 16 falls back to four.
        const Cells four{{0, 0}, {12, 0}, {0, 12}, {12, 12}};
        const auto row = [](const char *name, QByteArray answer, Cells origins) { QTest::newRow(name) << answer << origins; };
        row("nothing said", "{}", four);
        row("the board of two", "{'board_width': 8, 'board_height': 20.0}", {{0, 0}, {0, 12}});
        row("another small one", "{'board_width': 8, 'board_height': 16}", four);
        // An origin may be a pair or an object, and the list may lie in 'game' or beside it.
        // Numbers after the second are ignored, but one malformed entry discards the whole list,
        // even its good entries.
        row("listed", "{'game': {'sector_origins': [[0, 0], {'x': 10, 'y': 1}]}}", {{0, 0}, {10, 1}});
        row("beside the game", "{'game': {}, 'sector_origins': [[2, 3, 9]]}", {{2, 3}});
        row("one malformed", "{'sector_origins': [[0, 0], 'x']}", four);
    }
    void sectorsAreWhereTheServiceSays()
    {
        QFETCH(QByteArray, answer);
        QTEST(read(answer).geometry.sectorOrigins, "origins");
    }

    void playersFindTheirSectors_data()
    {
        QTest::addColumn<QByteArray>("sectors");
        QTest::addColumn<QList<int>>("expected");           // of the users 17, 23 and 40; -1 = none
        const auto row = [](const char *name, QByteArray sectors, QList<int> found) { QTest::newRow(name) << sectors << found; };
        // User 40 has a quadrant_index of its own, which beats the 3 given here, so 2 is expected
        // in each row. In a list the position is the sector: [23, 17] puts 23 in sector 0 and 17
        // in sector 1.
        row("by sector", "{'0': 17, '1': '23', '3': 40}", {0, 1, 2});
        row("by user", "{'17': 0, '23': 1, 'x': 2}", {0, 1, 2});
        row("a list", "[23, 17]", {1, 0, 2});
        row("of mixed entries", "['17', {'user_id': 23, 'sector': 3}]", {-1, 3, 2});
        row("nonsense", "5", {-1, -1, 2});
    }
    void playersFindTheirSectors()
    {
        QFETCH(QByteArray, sectors);
        // Players come out by join_order, not as listed: 17 has none and is first, then 23, then
        // 40. The flags checked below are absent from this JSON, so those checks pin the defaults.
        const BattleState state = read("{'players': [{'user_id': 40, 'join_order': 2, 'quadrant_index': 2}, {'user_id': 23, 'join_order': 1},"
                                       " {'user_id': 17}], 'sectors': " + sectors + "}");
        QList<int> found;
        for (const BattlePlayer &player : state.players)
            found << player.quadrant.value_or(-1);
        QTEST(found, "expected");
        QVERIFY(state.secretMode && state.neutralShips && state.isActive());
        QVERIFY(state.players[0].accepted && state.players[0].alive && !state.players[0].ready);
    }

    void myFleetIsFoundWhereverItLies_data()
    {
        QTest::addColumn<QByteArray>("answer");
        QTest::addColumn<Ships>("ships");                   // the neutral one last
        QTest::addColumn<int>("sector");
        const auto row = [](const char *name, QByteArray answer, Ships ships, int sector) { QTest::newRow(name) << answer << ships << sector; };
        // An entry that isn't an object, like the 4, is skipped without an error. In the rows
        // below, an omitted length means 1 for a ship of the fleet and 2 for the neutral one, and
        // an omitted direction means horizontal.
        row("a record", "{'my_placement': {'sector': 1, 'ships': [{'x': 1, 'y': 2, 'length': 3, 'horizontal': false}, 4]}}", {{1, 2, 3, false}}, 1);
        row("the earlier key", "{'placement': [{'x': 5, 'y': 5}], 'game': {'me': [{'x': 1, 'y': 2}]}}", {{1, 2, 1}}, -1);
        row("beside before within", "{'me': [{'x': 1, 'y': 2}], 'game': {'me': []}}", {{1, 2, 1}}, -1);
        row("a text", R"({'my_placement': '[{\'x\': 1, \'y\': 2}]'})", {{1, 2, 1}}, -1);
        row("a broken text", "{'my_placement': '[{'}", {}, -1);
        row("with a player", R"({'players': [{'user_id': 1}, {'user_id': 2, 'quadrant': 3, 'placement_json': '[{\'x\': 1, \'y\': 2}]'}]})", {{1, 2, 1}}, 3);
        row("a neutral ship", "{'game': {'me': {}}, 'my_neutral_ship': {'x': 9, 'y': 10}}", {{9, 10, 2}}, -1);
        row("none beside a bare list", "{'me': [], 'my_neutral_ship': {'x': 9, 'y': 10}}", {}, -1);
    }
    void myFleetIsFoundWhereverItLies()
    {
        QFETCH(QByteArray, answer);
        const BattleState state = read(answer);
        // The neutral ship is appended to the fleet so that one column covers both; a missing
        // sector shows as -1.
        QTEST(state.myShips + (state.myNeutralShip ? Ships{*state.myNeutralShip} : Ships()), "ships");
        QTEST(state.myQuadrant.value_or(-1), "sector");
    }

    void aMalformedGameIsNotShown()
    {
        // These must throw instead of falling back to defaults. A ship without x or y is an error,
        // unlike an entry that isn't an object, and a player's user_id must be a number although
        // 'sectors' also takes text.
        for (const char *answer : {"{'game': 5}", "{'players': [7]}", "{'players': [{'user_id': '7'}]}", "{'shots': [{'x': 1}]}", "{'shots': 'none'}",
                                   "{'me': {'ships': 'broken'}}", "{'me': [{'y': 1}]}", "{'winner_id': 'me'}"})
            QVERIFY_THROWS_EXCEPTION(JsonError, read(answer));
    }

    void whatNoBattleHasIsNotShown_data()
    {
        QTest::addColumn<QByteArray>("answer");
        // The repeated part ends in a comma, so one more entry closes the list: five players here,
        // nine ships below.
        QTest::newRow("players") << "{'players': [" + QByteArray("{'user_id': 1},").repeated(4) + "{'user_id': 1}]}";
        QTest::newRow("ships") << "{'me': [" + QByteArray("{'x': 1, 'y': 2},").repeated(8) + "{'x': 1, 'y': 2}]}";
        // 2147483647 is the largest 32-bit int. Adding even one cell to such a coordinate would
        // overflow, so it has to be refused while reading, before any geometry is computed.
        for (const char *answer : {"{'board_width': 2000000000}", "{'me': [{'x': 1, 'y': 2, 'len': 2000000000}]}",
                                   "{'sector_origins': [[0, 2147483647]]}", "{'shots': [{'x': 0, 'y': 2147483647}]}"})
            QTest::newRow(answer) << QByteArray(answer);
    }
    void whatNoBattleHasIsNotShown()
    {
        QFETCH(QByteArray, answer);
        QVERIFY_THROWS_EXCEPTION(JsonError, read(answer));
    }

    void shipsKeepInsideAndApart_data()
    {
        QTest::addColumn<PlacedShip>("ship");               // beside one of two cells at (2, 2) and (3, 2)
        QTest::addColumn<bool>("fits");
        // Columns and rows run from 0 to 7. Four cells from column 4 end at 7 and fit; from column
        // 5 they would end at 8. Ships may not touch even diagonally: (4, 3) meets (3, 2) at a
        // corner, while (5, 2) leaves column 4 free.
        QTest::newRow("to the edge") << PlacedShip{4, 0, 4} << true;
        QTest::newRow("over the edge") << PlacedShip{5, 0, 4} << false;
        QTest::newRow("below the edge") << PlacedShip{7, 6, 3, false} << false;
        QTest::newRow("before the edge") << PlacedShip{-1, 7, 2} << false;
        QTest::newRow("across") << PlacedShip{3, 0, 4, false} << false;
        QTest::newRow("at a corner") << PlacedShip{4, 3, 1} << false;
        QTest::newRow("with its end") << PlacedShip{1, 0, 2, false} << false;
        QTest::newRow("one cell apart") << PlacedShip{5, 2, 1} << true;
    }
    void shipsKeepInsideAndApart()
    {
        QFETCH(PlacedShip, ship);
        QTEST(shipFits({{2, 2, 2}}, ship), "fits");
    }

    void hitsMakeSunkShipsWithAHalo_data()
    {
        QTest::addColumn<QList<BattleShot>>("shots");
        QTest::addColumn<QList<QRect>>("sunk");
        QTest::addColumn<int>("halo");
        const auto row = [](const char *name, QList<BattleShot> shots, QList<QRect> sunk, int halo) { QTest::newRow(name) << shots << sunk << halo; };
        // A shot is a cell, a result and the owner of the ship hit. Hits alone make no ship; a
        // "sunk" shot gathers the adjoining hits of the same owner, in whatever order they were
        // fired.
        row("afloat", {{{1, 1}, "hit", 1}, {{2, 1}, "miss", 1}}, {}, 0);
        // The halo is the ring around the ship without its own cells: 4 × 3 − 2 = 10. Three cells
        // in a column give 3 × 5 − 3 = 12, and in a corner the edge cuts it to 2 × 2 − 1 = 3.
        row("two cells", {{{1, 1}, "hit", 1}, {{2, 1}, "sunk", 1}}, {{1, 1, 2, 1}}, 10);
        row("another owner's beside it", {{{1, 1}, "hit", 1}, {{2, 1}, "sunk", 1}, {{3, 1}, "hit", 2}}, {{1, 1, 2, 1}}, 10);
        row("sunk in its middle", {{{5, 4}, "hit", 1}, {{5, 2}, "hit", 1}, {{5, 3}, "sunk", 1}}, {{5, 2, 1, 3}}, 12);
        row("in a corner", {{{7, 7}, "sunk", 1}}, {{7, 7, 1, 1}}, 3);
        // (7, 7) is the last cell of a sector and (8, 7) lies outside, so the hits aren't joined
        // across the edge even for one owner. A ship outside the sectors has no halo.
        row("over a sector's edge", {{{7, 7}, "hit", 1}, {{8, 7}, "hit", 1}, {{9, 7}, "sunk", 1}}, {{8, 7, 2, 1}}, 0);
    }
    void hitsMakeSunkShipsWithAHalo()
    {
        QFETCH(QList<BattleShot>, shots);
        const BoardGeometry geometry = BoardGeometry::forPlayers();
        const QList<SunkShip> ships = computeSunkShips(shots, geometry);
        QList<QRect> sunk;
        for (const SunkShip &ship : ships)
            sunk << ship.bounds();
        QTEST(sunk, "sunk");
        QTEST(int(sunkHalo(ships, geometry).size()), "halo");
    }

    void aTapFindsAPlaceForTheShip_data()
    {
        QTest::addColumn<QPoint>("cell");                   // for four cells, beside one at (2, 7)
        QTest::addColumn<Ships>("placed");
        // The directions are tried in this order: right, down, left, up. From (5, 7) right and
        // down leave the sector, left would run over (2, 7), so the ship goes up and starts at (5,
        // 4). (3, 6) touches (2, 7) at a corner, so no direction helps.
        QTest::newRow("to the right") << QPoint(1, 1) << Ships{{1, 1, 4, true}};
        QTest::newRow("down") << QPoint(6, 0) << Ships{{6, 0, 4, false}};
        QTest::newRow("from the left") << QPoint(7, 7) << Ships{{4, 7, 4, true}};
        QTest::newRow("from above") << QPoint(5, 7) << Ships{{5, 4, 4, false}};
        QTest::newRow("nowhere") << QPoint(3, 6) << Ships();
    }
    void aTapFindsAPlaceForTheShip()
    {
        QFETCH(QPoint, cell);
        QFETCH(Ships, placed);
        FleetDraft draft = draftWith({{1, {2, 7}}});
        draft.pick(4);
        QCOMPARE(draft.tap(cell), !placed.isEmpty());
        QCOMPARE(draft.ships().mid(1), placed);
        // A failed tap keeps the four picked for another try. A successful one uses up the only
        // four, and the pick drops to 0.
        QCOMPARE(draft.trayPick(), placed.isEmpty() ? 4 : 0);
    }

    void shipsAreDraggedTurnedAndTakenBack()
    {
        FleetDraft draft = draftWith({{2, {0, 7}}, {4, {0, 0}}});
        // The ship is held by its second cell and keeps that offset: at (5, 0) it starts in column
        // 4. At (6, 1) it would cover columns 5 to 8, so dropping it leaves it at the last place
        // that was inside.
        draft.beginDrag({1, 0});
        draft.dragTo({5, 0});
        draft.dragTo({6, 1});                               // partly off the sector
        draft.endDrag();
        QCOMPARE(draft.ships()[1], (PlacedShip{4, 0, 4, true}));
        draft.beginDrag({4, 0});
        // Here it would cover (2, 6) to (5, 6) and touch (1, 7) at a corner. That drop is invalid
        // and the ship returns to (4, 0).
        draft.dragTo({2, 6});                               // touching the other one
        QVERIFY(!draft.isDragValid());
        draft.endDrag();
        draft.turn();
        QCOMPARE(draft.ships()[1], (PlacedShip{4, 0, 4, false}));
        draft.beginDrag({4, 0});
        draft.dragTo({5, 0});
        // Turning keeps the first cell, so from (5, 0) the ship would lie across columns 5 to 8.
        // The turn is refused, but the move to column 5 stands even without endDrag().
        draft.turn();                                       // it would reach beyond the edge
        QCOMPARE(draft.ships()[1], (PlacedShip{5, 0, 4, false}));
        draft.remove();
        QCOMPARE(draft.tray(), (QList{4, 3, 2, 1, 1, 1}));
        QCOMPARE(draft.selected(), -1);
    }

    void eachOfTwoHasTheirSectorBelow()
    {
        // Viewer 1 owns the upper sector, so rows are mirrored: row 0 is drawn as 20 − 1 − 0 = 19.
        // Viewer 2 already has the lower one, and a spectator sees the board unturned.
        QCOMPARE(duel(1).flipped({3, 0}), QPoint(3, 19));
        QCOMPARE(duel(2).flipped({3, 0}), QPoint(3, 0));
        QVERIFY(!duel(3).isFlipped());
        BattleView view = duel(1);
        // target() takes board cells, not flipped ones. (1, 13) is spent as part of the sunk
        // ship's halo, though nobody shot there. (0, 11) also adjoins the ship but lies outside
        // the sector, where no halo reaches, so it stays open.
        view.state.shots = {{{0, 12}, "sunk", 2}, {{5, 15}}};
        QCOMPARE(view.target({7, 7}), BattleView::Target::ownSector);
        QCOMPARE(view.target({5, 15}), BattleView::Target::spent);
        QCOMPARE(view.target({1, 13}), BattleView::Target::spent);
        QCOMPARE(view.target({0, 11}), BattleView::Target::open);
    }

    void rowsBelowTheSectorsShowOnceSomethingLiesThere()
    {
        // Both sectors end at row 7, so a shot there still needs only eight rows. Anything in row
        // 8 brings back all 20, not just nine. The neutral ship starts in row 7 but stands
        // upright, so its second cell counts.
        const BattleView bare{read("{'sector_origins': [[0, 0], [12, 0]], 'shots': [{'x': 1, 'y': 7}]}"), 1, {}};
        QCOMPARE(bare.rows(), 8);
        BattleView shot = bare, aimed = bare, neutral = bare;
        shot.state.shots << BattleShot{{1, 8}};
        aimed.selected = QPoint(1, 8);
        neutral.state.myNeutralShip = PlacedShip{9, 7, 2, false};
        QCOMPARE((QList{shot.rows(), aimed.rows(), neutral.rows()}), (QList{20, 20, 20}));
    }

    void theBoardLiesOnThePapersLines()
    {
        // Both left and top are multiples of the cell, 20 × 20 and 6 × 20, which keeps the board
        // on the grid. In the second case the height of 100 is below the 120 asked for at the top,
        // and the cell stops shrinking at 8.
        const BoardLayout usual = BoardLayout::fit(8, 20, {1000, 648}, 120, 78);
        QCOMPARE((QList{usual.cell, usual.left, usual.top}), (QList<qreal>{20, 400, 120}));
        QCOMPARE(BoardLayout::fit(20, 20, {100, 100}, 120, 78).cell, 8);
    }

    void theWobbleIsTheSameEverywhere()
    {
        // Exact values are pinned, negative arguments included, so that a change in the hashing or
        // in integer wrapping shows up. The raw number from 0 to 65535 is mapped to −1…1 and
        // scaled: 0 with an amplitude of 2 gives −2.
        QCOMPARE(notebook::jitter(0, 0, 2), -2);
        QCOMPARE(notebook::jitter(91, 3, 1), 701 / 65535.0 * 2 - 1);
        QCOMPARE(notebook::jitter(-700, -41, 1), 10448 / 65535.0 * 2 - 1);
        const QPainterPath line = notebook::wobblyLine({0, 0}, {10, 0}, 91, 1);
        // One move and two further points: the line bends in between, but its end is exact so that
        // neighbouring lines still meet.
        QCOMPARE(line.elementCount(), 3);
        QCOMPARE(line.currentPosition(), QPointF(10, 0));
    }

    void theBannerTellsHowThingsStand_data()
    {
        QTest::addColumn<QString>("status");
        QTest::addColumn<int>("viewer");                    // the turn and the victory are the first player's
        QTest::addColumn<QString>("banner");
        QTest::addColumn<QString>("fire");
        QTest::newRow("placing") << "gathering" << 1 << "Ждём, пока все расставят корабли…" << "";
        QTest::newRow("watching that") << "gathering" << 3 << "👀 Ты зритель — игроки расставляют корабли…" << "";
        QTest::newRow("my turn") << "active" << 1 << "🎯 Твой ход — выбери клетку" << "Выбери клетку";
        QTest::newRow("theirs") << "active" << 2 << "Ходит №1" << "Не твой ход";
        QTest::newRow("watching") << "active" << 3 << "Ходит №1" << "👀 Ты зритель";
        QTest::newRow("lost") << "finished" << 2 << "💥 Партия окончена — победил №1" << "";
        QTest::newRow("cancelled") << "cancelled" << 1 << "Партия отменена" << "";
    }
    void theBannerTellsHowThingsStand()
    {
        QFETCH(QString, status);
        QFETCH(int, viewer);
        BattleView view = duel(viewer);
        view.state.status = status;
        // Set for every row, so the rows still in play also prove that a winner is ignored until
        // the status says the game is finished.
        view.state.winnerId = 1;
        const BattleLook look = BattleLook::of(view, [](qint64 user) { return QString("№%1").arg(user); });
        QTEST(look.banner, "banner");
        QTEST(look.fireText, "fire");
        // A player may surrender on the opponent's turn too; only a spectator or a game that isn't
        // active rules it out.
        QCOMPARE(look.canSurrender, status == "active" && viewer != 3);
    }

    // Random fleets, and random shots at whatever the client lets its player choose. The service refuses none of them,
    // every battle ends, and the ships that the client takes for sunk are those that were placed.
    void aThousandBattlesEndAsTheServiceSeesThem()
    {
        for (quint32 seed = 0; seed < 1000; ++seed) {
            QRandomGenerator chance(seed);
            // Of every ten seeds, eight play with two players, the one ending in 8 with three and
            // the one ending in 9 with four. User 11 takes part in all of them, which the lookups
            // below rely on.
            const QList<standin::Id> players = QList<standin::Id>{11, 12, 13, 14}.first(seed % 10 < 8 ? 2 : 3 + seed % 2);
            standin::SeaBattle table(players, seed % 3 == 0);
            const auto stateFor = [&](standin::Id player) { return BattleState::fromJson(table.state(player)); };
            QHash<qint64, BattleView> views;
            QList<std::pair<QRect, qint64>> afloat;
            for (const standin::Id player : players) {
                const Ships fleet = randomLayout(chance);
                table.place(player, json::array(fleet), true);
                const BattleState state = stateFor(player);
                QCOMPARE(state.myShips, fleet);
                // Fleet ships are relative to their sector and must be moved by its origin; the
                // neutral ship is already in board cells. Afterwards all of afloat is in board
                // cells, as are the bounds of sunk ships.
                for (const PlacedShip &ship : fleet)
                    afloat.emplaceBack(ship.cells().translated(*state.geometry.originOf(state.myQuadrant)), player);
                if (state.myNeutralShip)
                    afloat.emplaceBack(state.myNeutralShip->cells(), player);
                views[player] = {state, player, {}};
            }
            const BoardGeometry geometry = views[11].state.geometry;
            Cells open;
            for (int cell = 0; cell < geometry.boardWidth * geometry.boardHeight; ++cell)
                open << QPoint(cell % geometry.boardWidth, cell / geometry.boardWidth);
            std::shuffle(open.begin(), open.end(), chance);

            int sunk = 0;
            for (table.begin(); !table.isOver();) {
                // The views were taken while placing and are never refreshed, so they know no
                // shots. They only rule out what the player's own view forbids; used cells and
                // halos are kept out by the shared list of open cells.
                const BattleView &view = views[table.turn()];
                const auto cell = std::ranges::find_if(open, [&](QPoint cell) { return view.target(cell) == BattleView::Target::open; });
                QVERIFY(cell != open.end());
                // Copied first, because erase() invalidates the iterator. Each round takes at
                // least one cell from the list, so the loop can't go on forever.
                const QPoint aim = *cell;
                open.erase(cell);
                if (table.shoot(table.turn(), aim.x(), aim.y()) != u"sunk")
                    continue;
                const QList<SunkShip> ships = computeSunkShips(stateFor(11).shots, geometry);
                // Each "sunk" must add exactly one ship: two ships merged or one split would break
                // the count.
                QCOMPARE(ships.size(), ++sunk);
                const auto last = std::ranges::find_if(ships, [&](const SunkShip &ship) { return ship.cells.contains(aim); });
                // Place, size and owner must all match a ship that was placed, and removing it
                // means none can be sunk twice.
                QVERIFY(afloat.removeOne(std::pair(last->bounds(), *last->ownerUserId)));
                const QSet<QPoint> halo = sunkHalo({*last}, geometry);
                // Taken away for all players, since their old views wouldn't show these cells as
                // spent.
                open.removeIf([&](QPoint cell) { return halo.contains(cell); });
            }
            // Whatever still floats must be the winner's, so every loser's ships, neutral ones
            // included, have been sunk. The seed in the message allows the same battle to be
            // replayed.
            for (const auto &[ship, owner] : afloat)
                QVERIFY2(owner == table.winner(), qPrintable(QString("seed %1").arg(seed)));
        }
    }
};

// The class has Q_OBJECT inside a .cpp file, so its generated code is included here at the end,
// where the full class definition is already known.
QTEST_MAIN(SeaBattleRulesTest)
#include "sea_battle_rules_test.moc"
