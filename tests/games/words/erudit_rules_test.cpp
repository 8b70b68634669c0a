/*
 * Checks the Erudit rules from two sides: tables of fixed positions with the expected texts and
 * scores, and random or exhaustive play set against a second calculation. The helpers build
 * boards, scenes and word lists; anyPlacement feeds random tiles to both the local rules and
 * standin::WordGame, while plainSearch is the slow reference for findBestMoves. Qt Test runs each
 * _data slot first and then its partner once per row, with values passed by column name. Expected
 * strings are compared exactly, so a change of wording in the rules must be repeated here.
 */
#include "erudit_tiles.h"
#include "games/words/rules/erudit_layout.h"
#include "games/words/rules/erudit_move_log.h"
#include "games/words/rules/erudit_solver.h"
#include "games/words/rules/erudit_wording.h"
#include "kit/waiting.h"
#include "service/games/word_game.h"
#include "service/games/word_robot.h"
#include "services/games/erudit_dictionary.h"
#include "services/transport/api_exception.h"
#include "utils/json.h"

namespace {

// Takes its argument by value because replace() edits the string in place. A space parts the words
// here, a line break does so for the parser.
WordList listOf(QString words) { return WordList::parse(words.replace(u' ', u'\n')); }

EruditTiles boardOf(const standin::WordGame &game)
{
    return json::records<EruditTile>(game.state(0).value("board"));
}

// A few of the rack's letters in a line, mostly beside what lies there; now and then against the rules.
EruditTiles anyPlacement(const EruditTiles &board, int size, QStringList rack, QRandomGenerator &chance)
{
    const EruditBoard taken(board, size);
    // bounded() leaves its upper end out, hence the + 1: between(0, 5) gives 0 to 5, so beside is
    // true once in six.
    const auto between = [&](int least, int most) { return chance.bounded(least, most + 1); };
    const EruditCell near = board.isEmpty() ? taken.centre() : board[between(0, int(board.size()) - 1)].cell();
    const bool isAcross = between(0, 1);
    const int before = between(0, 3), beside = between(0, 5) == 0;
    // The start lies up to three cells before the chosen tile along the line, so a word can begin
    // ahead of an old letter and run through it. With beside set it shifts one row or column over,
    // and the word lies parallel instead.
    EruditCell cell{near.r - (isAcross ? beside : before), near.c - (isAcross ? before : beside)};
    std::shuffle(rack.begin(), rack.end(), chance);
    EruditTiles tiles;
    for (const QString &letter : rack.mid(0, between(1, 7))) {
        // Steps over taken cells, but at each one there is a chance of 1 in 31 to stop and lay the
        // tile on top of an old one.
        while (taken.at(cell) && between(0, 30) > 0)
            ++(isAcross ? cell.c : cell.r);
        // A blank must name the letter it plays as, so it draws one at random; the flag keeps it a
        // blank in the JSON and in the score.
        const bool isBlank = letter == u"*";
        tiles.append({cell.r, cell.c, isBlank ? QString(EruditTile::alphabet[between(0, 31)]) : letter, isBlank});
        (isAcross != (between(0, 40) == 0) ? cell.c : cell.r) += between(0, 20) > 0 ? 1 : between(0, 2);
    }
    // The order in which tiles are handed over must not matter to the rules, so it is mixed.
    std::shuffle(tiles.begin(), tiles.end(), chance);
    return tiles;
}

// Every word at every place, as the rules say it.
QHash<QString, EruditHint> plainSearch(const EruditTiles &tiles, int size, const WordList &list, const QStringList &rack)
{
    const EruditBoard board(tiles, size);
    QHash<QString, EruditHint> best;
    for (const QString &word : list.words()) {
        const int length = int(word.size());
        for (int place = 0; length >= 2 && length <= 8 && place < 2 * size * size; ++place) {
            // One number holds direction and start: the first size * size places run across, the
            // rest down. On an 11 board place 130 gives 130 / 121 = 1, so down, row 130 / 11 % 11
            // = 0 and column 130 % 11 = 9.
            const int down = place / (size * size), right = 1 - down, row = place / size % size, column = place % size;
            const auto cell = [&](int i) { return EruditCell{row + down * i, column + right * i}; };
            // A tile right before or after the word would make the real word longer, so such a
            // place is dropped here.
            bool fits = board.contains(cell(length - 1)) && !board.at(cell(-1)) && !board.at(cell(length));
            QStringList left = rack;
            EruditTiles placed;
            for (int i = 0; fits && i < length; ++i) {
                // An old letter has to match and costs nothing from the rack; it is not added to
                // placed.
                if (const EruditTile *there = board.at(cell(i))) {
                    fits = there->letter[0] == word[i];
                    continue;
                }
                // A real letter is spent before a blank. When a word needs a letter twice and the
                // rack has it once beside a blank, the first empty cell gets the real tile and the
                // later one the blank.
                const bool isBlank = !left.removeOne(word[i]);
                fits = !isBlank || left.removeOne(u'*');
                placed.append({cell(i).r, cell(i).c, word[i], isBlank});
            }
            const auto move = fits ? playable(board.check(placed), list) : std::nullopt;
            // The strict comparison keeps the first of equally good places: across before down,
            // then by row and column. The solver test compares tiles too, so findBestMoves has to
            // settle ties in the same way.
            if (move && move->score > best.value(word).score)
                best[word] = {word, move->score, placed};
        }
    }
    return best;
}

// Users are numbered from 1 in the order of the scores, and user 1 has the turn. There are four
// names, so scores may hold four entries at most; the fourth name is empty to show what is told
// about a nameless player. An id outside the players, such as 7, makes the viewer a spectator.
EruditScene sceneOf(const QList<int> &scores, qint64 me = 1)
{
    EruditScene scene{.myUserId = me, .isLoaded = true};
    const QStringList names{"Анна", "Борис", "Александрина", ""};
    for (int i = 0; i < scores.size(); ++i)
        scene.state.players.append({.userId = i + 1, .joinOrder = i, .accepted = true, .score = scores[i], .name = names[i]});
    scene.state.currentTurnUserId = 1;
    return scene;
}

} // namespace

class EruditRulesTest : public QObject
{
    Q_OBJECT

private slots:
    void premiumSquares_data()
    {
        // Rows down to the middle one are enough, 6 for a board of 11, since the lower half
        // mirrors the upper.
        QTest::addColumn<QStringList>("upperHalf");
        QTest::newRow("11") << QStringList{"T..d.T.d..T", ".W..t.t..W.", "..W..d..W..", "d..W...W..d", ".t..d.d..t.", "T.d..*..d.T"};
        QTest::newRow("13") << QStringList{"T..d..T..d..T", ".W..t...t..W.", "..W..d.d..W..", "d..W.....W..d", ".t....d....t.",
                                           "..d..t.t..d..", "T...d.*.d...T"};
        QTest::newRow("15") << QStringList{"T..d...T...d..T", ".W...t...t...W.", "..W...d.d...W..", "d..W...d...W..d",
                                           "....W.....W....", ".t...t...t...t.", "..d...d.d...d..", "T..d...*...d..T"};
    }
    void premiumSquares()
    {
        QFETCH(QStringList, upperHalf);
        const int size = int(upperHalf[0].size());
        for (int row = 0; row < size; ++row) {
            QString signs;
            for (int column = 0; column < size; ++column)
                signs += u".dtWT*"[int(premiumAt(row, column, size))];
            QCOMPARE(signs, upperHalf[std::min(row, size - 1 - row)]);
        }
    }

    // Several rows break more than one rule, and the expected text fixes which is told first. Two
    // tiles on one taken cell, for example, are reported as a taken cell and not as a shared one.
    void theFirstBrokenRuleIsNamed_data()
    {
        QTest::addColumn<EruditTiles>("board");
        QTest::addColumn<EruditTiles>("placed");
        QTest::addColumn<QString>("error");
        const EruditTiles none, cat = across(7, 6, "КОТ");
        QTest::newRow("nothing") << none << none << "Выложите хотя бы одну фишку";
        // Columns run from 0 to 14 here, so the first tile is still on the board and the second,
        // in column 15, is not.
        QTest::newRow("beyond the edge") << cat << across(7, 14, "АД") << "Фишка вне доски";
        QTest::newRow("twice on a taken cell") << cat << across(7, 6, "А") + across(7, 6, "Д") << "Клетка занята";
        QTest::newRow("twice on a free cell") << cat << across(7, 9, "А") + across(7, 9, "Д") << "Фишки на одной клетке";
        QTest::newRow("a corner") << cat << across(7, 9, "АД") + across(8, 9, "А") << "Фишки должны стоять в одну линию";
        QTest::newRow("a gap") << cat << across(7, 9, "А.Д") << "В слове разрыв";
        QTest::newRow("beside the centre") << none << across(7, 8, "АД") << "Первое слово проходит через центр ★";
        QTest::newRow("alone at the centre") << none << across(7, 7, "Я") << "Слово из одной буквы";
        QTest::newRow("only at a corner") << cat << across(8, 9, "АД") << "Слово должно касаться выложенных фишек";
        // The tiles lie under О and Т, so they do touch; they are refused because their own line
        // holds no old letter. A single tile in the same spot is accepted in the scoring table
        // below.
        QTest::newRow("alongside") << cat << across(8, 7, "АД") << "Слово должно пересекать хотя бы одну букву на доске";
    }
    void theFirstBrokenRuleIsNamed()
    {
        QFETCH(EruditTiles, board);
        QFETCH(EruditTiles, placed);
        const EruditPlacementCheck check = checkPlacement(board, placed, 15);
        QTEST(check.error, "error");
        // A broken rule must leave neither words nor points behind, so a caller that reads total
        // without looking at the error gets 0.
        QVERIFY(!check.ok && check.words.isEmpty() && check.total == 0);
    }

    void wordsAndScores_data()
    {
        QTest::addColumn<EruditTiles>("board");
        QTest::addColumn<EruditTiles>("placed");
        QTest::addColumn<QStringList>("words");
        QTest::addColumn<int>("total");
        const EruditTiles none, cat = across(7, 6, "КОТ");
        QTest::newRow("the centre doubles") << none << cat << QStringList{"КОТ"} << 8;
        // The centre counts for old letters as well: КОТИК is worth 2 + 1 + 1 + 1 + 2 = 7, doubled
        // to 14.
        QTest::newRow("an old premium counts again") << cat << across(7, 9, "ИК") << QStringList{"КОТИК"} << 14;
        // С and О stand on letter-doubling cells and the old Т on a plain one: 1 * 2 + 1 + 1 * 2 +
        // 2 = 7.
        QTest::newRow("around an old letter") << cat << down(6, 8, "С.ОЛ") << QStringList{"СТОЛ"} << 7;
        QTest::newRow("one tile below") << cat << across(8, 7, "М") << QStringList{"ОМ"} << 6;
        // A single tile forms a word in each direction, and both are scored: ИЛ for 4 and, through
        // the doubling centre, ОЛ for 6.
        QTest::newRow("one tile, two words") << cat + down(8, 6, "И") << across(8, 7, "Л") << QStringList{"ИЛ", "ОЛ"} << 4 + 6;
        // With two tiles only the word along their line counts; the pairs they make with the
        // letters above are neither listed nor scored.
        QTest::newRow("two tiles, one word") << cat + down(8, 6, "И") << across(8, 7, "ВА") << QStringList{"ИВА"} << 5;
        QTest::newRow("a letter thrice") << across(5, 6, "Д") << across(5, 5, "Я") << QStringList{"ЯД"} << 11;
        // A lower-case letter is a blank. It counts 1 and a letter premium does not multiply it,
        // so the row gives 1 + 2 = 3 where the real Я gave 3 * 3 + 2 = 11.
        QTest::newRow("a blank is never more") << across(5, 6, "Д") << across(5, 5, "я") << QStringList{"ЯД"} << 3;
        // Word premiums do apply to a blank's cell: (1 + 2) * 3 = 9.
        QTest::newRow("but it triples its word") << across(0, 1, "Д") << across(0, 0, "я") << QStringList{"ЯД"} << 9;
        // Both ends lie on tripling cells, so the factor is 3 * 3 = 9, and the old О still counts
        // double within the 17. The 50 is for seven tiles laid in one move; the word itself has
        // eight letters.
        QTest::newRow("two word premiums") << across(0, 3, "О") << across(0, 0, "ПАР.ВОЗЫ") << QStringList{"ПАРОВОЗЫ"} << 17 * 9 + 50;
        QTest::newRow("seven tiles") << none << across(7, 4, "СТОРОНА") << QStringList{"СТОРОНА"} << 14 + 50;
        QTest::newRow("six tiles") << none << across(7, 4, "ОСТРОВ") << QStringList{"ОСТРОВ"} << 12;
    }
    void wordsAndScores()
    {
        QFETCH(EruditTiles, board);
        QFETCH(EruditTiles, placed);
        const EruditVerdict verdict{checkPlacement(board, placed, 15)};
        QTEST(verdict.formedWords(), "words");
        QTEST(verdict.check.total, "total");
    }

    // To the service two words in three are known, whatever their letters.
    void aThousandGamesEndAsTheServiceSays()
    {
        // The seed 0 is given outright so that a word gets the same answer on both sides and in
        // each run.
        const auto isKnown = [](const QString &word) { return qHash(word, 0) % 3 != 0; };
        int played = 0, refused = 0;
        for (quint32 seed = 1; seed <= 1000; ++seed) {
            QRandomGenerator chance(seed);
            // 2 + seed % 3 gives two to four players; seed 1 makes a game of three.
            standin::WordGame game(QList<standin::Id>{1, 2, 3, 4}.first(2 + seed % 3), isKnown, seed);
            game.begin();
            EruditTiles board;
            QHash<standin::Id, int> scores;
            for (int tries = 1; !game.isOver(); ++tries) {
                const standin::Id player = game.turn();
                // Each fourth attempt is a pass, so the turn moves on even when the random
                // placements keep being refused.
                if (tries % 4 == 0) {
                    game.pass(player);
                    continue;
                }
                const EruditTiles tiles = anyPlacement(board, game.size(), game.rack(player), chance);
                const EruditVerdict formed{checkPlacement(board, tiles, game.size())};
                QStringList known = formed.formedWords();
                // Only known words go into the list, because playable wants a dictionary and the
                // made-up one has no list of its own. An unknown word beside a known one need not
                // spoil the move, so this is not the same as asking whether all are known.
                known.removeIf(std::not_fn(isKnown));
                const auto move = playable(formed.check, listOf(known.join(u' ')));
                bool isTaken = true;
                try {
                    // The tiles go through JSON on purpose, so that writing and reading them is
                    // tested along with the rules. Any exception other than Refusal ends the test.
                    game.play(player, standin::readTiles(json::array(tiles), player));
                } catch (const standin::Refusal &) {
                    isTaken = false;
                }
                if (isTaken != move.has_value())
                    QFAIL(qPrintable(QString("game %1: %2").arg(seed).arg(QString(json::compact(json::array(tiles))))));
                ++(isTaken ? played : refused);
                if (isTaken) {
                    board += tiles;
                    scores[player] += move->score;
                }
            }
            QCOMPARE(boardOf(game), board);
            // The scores must equal the plain sum of the moves; points taken or given at the end
            // of a game would show up here.
            for (const standin::Id player : game.players())
                QCOMPARE(game.playerState(player).value("score").toInt(), scores.value(player));
        }
        // Agreement means little if nearly everything is refused or nearly everything is taken, so
        // both outcomes must be frequent. Changing the odds in anyPlacement can upset this.
        QVERIFY2(played > 10'000 && refused > 10'000, qPrintable(QString("%1, %2").arg(played).arg(refused)));
    }

    void theSolverFindsWhatAPlainSearchFinds_data()
    {
        QTest::addColumn<int>("players");
        QTest::addColumn<int>("moves");
        QTest::addColumn<QString>("rack");
        QTest::newRow("an empty board") << 2 << 0 << "СТОРОНА";
        QTest::newRow("a few words, two blanks") << 3 << 5 << "КО*ЛО*Я";
        QTest::newRow("a full board") << 4 << 200 << "ЕАРТ*СН";
        QTest::newRow("the last letters") << 2 << 8 << "АС";
    }
    // Plays a real position first and then runs both searches on it with a given rack, which need
    // not be that of any player.
    void theSolverFindsWhatAPlainSearchFinds()
    {
        QFETCH(int, players);
        QFETCH(int, moves);
        QFETCH(QString, rack);
        resultOf(m_dictionary.ensureLoaded());
        const WordList all = m_dictionary.allWords().value();
        standin::WordGame game(QList<standin::Id>{1, 2, 3, 4}.first(players), [&](const QString &word) { return all.contains(word); }, 5);
        // The game may end before the moves run out, as it can with the 200 of the full board;
        // with 0 moves the board stays empty.
        for (game.begin(); moves-- > 0 && !game.isOver();)
            standin::playAsRobot(game, game.turn());
        QStringList some = all.words();                     // the plain search takes long
        // Words of up to three letters all stay, of the longer ones about one in eight, chosen by
        // hash and so the same in each run.
        some.removeIf([](const QString &word) { return word.size() > 3 && qHash(word, 0) % 8 != 0; });
        // СТОРОНА is added since the thinning may have dropped it, and the row with the empty
        // board has just these letters on its rack.
        const WordList list = listOf(some.join(u' ') + " СТОРОНА");

        const QHash<QString, EruditHint> plain = plainSearch(boardOf(game), game.size(), list, rackOf(rack));
        QList<int> bestScores;
        for (const EruditHint &hint : plain)
            bestScores.append(hint.score);
        std::ranges::sort(bestScores, std::greater());
        QList<int> scores;
        for (const EruditHint &hint : findBestMoves(boardOf(game), game.size(), list, rackOf(rack))) {
            scores.append(hint.score);
            QCOMPARE(hint.score, plain.value(hint.word).score);
            QCOMPARE(hint.tiles, plain.value(hint.word).tiles);
        }
        QVERIFY(!scores.isEmpty());
        // The solver gives at most 20 moves, best first. Equal scores at the cut leave open which
        // word gets in, so the scores are compared as a list and each word just with its own plain
        // result above.
        QCOMPARE(scores, bestScores.mid(0, 20));
    }

    // The nine-letter word would fit the row and the rack exactly, two old letters and seven new,
    // yet it is left out. Eight letters are the limit, the same one that plainSearch keeps.
    void theSolverLeavesOutLongWords()
    {
        const EruditTiles board = across(5, 0, "ТО");
        QVERIFY(findBestMoves(board, 11, listOf("ТОВАРИЩЕЙ"), rackOf("ВАРИЩЕЙ")).isEmpty());
        QCOMPARE(findBestMoves(board, 11, listOf("ТОВАРИЩИ"), rackOf("ВАРИЩИЙ")).size(), 1);
    }

    void aFixIsProposed_data()
    {
        QTest::addColumn<QString>("words");
        QTest::addColumn<EruditTiles>("pending");
        QTest::addColumn<QString>("rack");
        QTest::addColumn<QString>("text");
        QTest::addColumn<EruditTiles>("lit");
        QTest::newRow("one tile elsewhere") << "ОМ" << across(5, 7, "М") << "М" << "на зелёной клетке сыграет «ОМ» (+6 за ход)" << across(6, 5, "М");
        // Both words can be laid, and the better one is proposed: ОИТ doubles at the centre to 3 *
        // 2 = 6, while КИТ brings 2 + 1 * 2 + 1 = 5.
        QTest::newRow("all tiles elsewhere") << "КИТ ОИТ" << down(6, 6, "ИТ") << "ИТ" << "на зелёных клетках сыграет «ОИТ» (+6 за ход)" << down(6, 5, "ИТ");
        // The О on the board takes the place of a laid one, and the blank stands in for the second
        // Б: (3 + 1 + 1) * 2 = 10.
        QTest::newRow("the word through a letter") << "БОБ" << across(0, 0, "БОБ") << "Б*О" << "на зелёных клетках сыграет «БОБ» (+10 за ход)"
                                                   << down(4, 5, "Б.Б");
        QTest::newRow("one blank for two letters") << "БОБ" << across(0, 0, "БОБ") << "*О" << "" << EruditTiles();
        QTest::newRow("one tile too many") << "КОТИК" << across(5, 7, "ИКЩ") << "ИКЩ" << "убери «Щ» — сыграет «КОТИК» (+18 за ход)" << EruditTiles();
        // Taking away the one tile would leave no move at all, so nothing is proposed.
        QTest::newRow("a single tile stays") << "КОТ" << across(5, 7, "Щ") << "Щ" << "" << EruditTiles();
    }
    void aFixIsProposed()
    {
        QFETCH(QString, words);
        QFETCH(EruditTiles, pending);
        QFETCH(QString, rack);
        QFETCH(EruditTiles, lit);
        // No proposal becomes an empty fix, which lets the rows without one expect an empty text
        // and no cells.
        const EruditDictFix fix = computeEruditDictFix({across(5, 4, "КОТ"), 11}, pending, rackOf(rack), listOf(words)).value_or(EruditDictFix());
        QTEST(fix.text, "text");
        QVERIFY(std::ranges::equal(fix.cells, lit, {}, {}, &EruditTile::cell));
        // A removal is proposed exactly when the text says so, and then for the last pending tile.
        // A new row in which another tile is to go needs a different check.
        QCOMPARE(fix.removed == pending.last().cell(), fix.text.startsWith(u"убери"));
    }

    void theStatusLineJudgesWhatIsLaid_data()
    {
        QTest::addColumn<EruditTiles>("pending");
        QTest::addColumn<QString>("words");                 // null: not loaded
        QTest::addColumn<QString>("line");
        QTest::newRow("known") << across(5, 7, "ИК") << "КОТИК" << "«КОТИК» — есть такое слово! 18 очков";
        QTest::newRow("undecided") << across(5, 7, "Х") << QString() << "«КОТХ» — 18 очков";
        QTest::newRow("only the known one scores") << across(6, 5, "Л") << "ИЛ" << "«ИЛ» — есть такое слово! 4 очка";
        QTest::newRow("the second one is known") << across(6, 5, "М") << "ОМ" << "«ОМ» — есть такое слово! 6 очков";
        // Both words must be unknown for the laid tile to be called wrong; one known word is
        // enough for points in the rows above.
        QTest::newRow("neither") << across(6, 5, "Щ") << "ИЛ" << "Слов «ИЩ» и «ОЩ» нет";
        QTest::newRow("with a fix") << across(5, 7, "Л") << "ИЛ" << "Слова «КОТЛ» нет · на зелёной клетке сыграет «ИЛ» (+4 за ход)";
        QTest::newRow("against a rule") << across(0, 0, "ИЛ") << "ИЛ" << "Слово должно касаться выложенных фишек";
    }
    void theStatusLineJudgesWhatIsLaid()
    {
        QFETCH(EruditTiles, pending);
        QFETCH(QString, words);
        // К stands over И, so a tile at row 6, column 5 makes a word across with И and one down
        // with О.
        const EruditBoard board(across(5, 4, "КОТ") + across(6, 4, "И"), 11);
        EruditHand hand;
        // The hand has to hold the letters before they can be laid, so follow comes before layAll,
        // with a rack of just these letters.
        hand.follow(rackOf(lettersOf(pending)), board);
        hand.layAll(pending);
        const auto list = words.isNull() ? std::nullopt : std::optional(listOf(words));
        QTEST(statusLine(sceneOf({0, 0}), hand, EruditVerdict::of(board, pending, hand.rack(), list), false), "line");
    }

    // The scene and the hand carry over from step to step, so each text also shows what outranks
    // what: the search beats the turn, the exchange beats the search, and the end of the game
    // beats an exchange still open. Reordering the steps changes the meaning.
    void theStatusLinePrompts()
    {
        EruditScene scene = sceneOf({0, 0});
        EruditHand hand;
        const auto line = [&](bool isSearching = false) { return statusLine(scene, hand, {}, isSearching); };
        QCOMPARE(line(), "Сделайте ход, начав с центральной клетки!");
        scene.state.board = across(5, 4, "КОТ");
        // A single pass brings no warning yet; the second one does.
        scene.state.passStreak = 1;
        QCOMPARE(line(), "Составьте слово — тащите буквы на поле");
        scene.state.passStreak = 2;
        QCOMPARE(line(), "Пасов подряд: 2 из 4 — партия закончится");
        scene.state.currentTurnUserId = 2;
        scene.nicknames[2] = " Боря ";
        QCOMPARE(line(), "Ходит Боря…");
        QCOMPARE(line(true), "💡 Ищу лучший ход…");
        hand.beginExchange();
        QCOMPARE(line(true), "Обмен заменит буквы и передаст ход");
        scene.state.status = "cancelled";
        QCOMPARE(line(), "Партия завершена");
        scene.state.winnerId = 2;
        QCOMPARE(line(), "Победил Боря");
    }

    void aRefusalIsWorded_data()
    {
        QTest::addColumn<int>("status");
        QTest::addColumn<QString>("message");
        QTest::addColumn<QJsonObject>("body");
        QTest::addColumn<QString>("told");
        QTest::newRow("a code") << 422 << " not_your_turn " << QJsonObject() << "Сейчас не твой ход";
        QTest::newRow("the body's code first") << 422 << "bad_move" << QJsonObject{{"code", "gap_in_word"}, {"error", "empty_move"}} << "В слове разрыв";
        QTest::newRow("an unknown code") << 409 << "too_late" << QJsonObject() << "Ход не прошёл (too_late)";
        QTest::newRow("a sentence") << 500 << "Server error" << QJsonObject() << "Ход не прошёл: Server error";
        // The refusal does not say which word is meant, so the first of the formed words, ИЛ, is
        // taken.
        QTest::newRow("the word's code") << 422 << "word_not_in_dictionary" << QJsonObject() << "no word: ИЛ";
        QTest::newRow("the word is named") << 422 << "bad_move" << QJsonObject{{"rejected_word", " ол "}} << "no word: ОЛ";
        // The word is found inside the sentence without regard to case and comes back as it was
        // formed, in capitals.
        QTest::newRow("in a sentence") << 422 << "Слова «ол» мы не знаем" << QJsonObject{{"code", "other"}} << "no word: ОЛ";
        QTest::newRow("but only with 422") << 400 << "word_not_in_dictionary" << QJsonObject() << "Такого слова нет в словаре";
    }
    void aRefusalIsWorded()
    {
        QFETCH(int, status);
        QFETCH(QString, message);
        QFETCH(QJsonObject, body);
        const MoveRefusal refusal = MoveRefusal::of({message, status, body}, {"ИЛ", "ОЛ"});
        // unknownWord and text are folded into one string, so that a row can state which of the
        // two is expected.
        QTEST(refusal.unknownWord ? "no word: " + *refusal.unknownWord : refusal.text, "told");
    }

    void theEndIsTold_data()
    {
        QTest::addColumn<QList<int>>("scores");
        QTest::addColumn<int>("me");
        QTest::addColumn<int>("winner");
        QTest::addColumn<QString>("title");
        QTest::addColumn<QString>("reward");
        QTest::newRow("won") << QList{9, 5} << 1 << 1 << "🏆 Победа!" << "+100";
        QTest::newRow("lost") << QList{5, 9} << 1 << 2 << "Победил Борис" << "+30";
        QTest::newRow("equal") << QList{9, 9} << 1 << 0 << "Ничья" << "";
        QTest::newRow("behind, without a winner") << QList{5, 9} << 1 << 0 << "Победил соперник" << "";
        QTest::newRow("third") << QList{1, 9, 5} << 1 << 2 << "3-е место" << "+30";
        // The winner comes from winnerId and not from the scores: user 1 leads with 9 points and
        // still loses to user 2.
        QTest::newRow("gave up in the lead") << QList{9, 5, 1} << 1 << 2 << "Победил Борис" << "+30";
        QTest::newRow("watched") << QList{1, 9, 5} << 7 << 2 << "Победил Борис" << "";
        QTest::newRow("watched a draw") << QList{9, 9} << 7 << 0 << "Ничья" << "";
    }
    void theEndIsTold()
    {
        QFETCH(QList<int>, scores);
        QFETCH(int, me);
        QFETCH(int, winner);
        QFETCH(QString, reward);
        EruditScene scene = sceneOf(scores, me);
        scene.state.status = "finished";
        // 0 in the table stands for no winner, which the scene holds as an empty optional.
        scene.state.winnerId = winner ? std::optional<qint64>(winner) : std::nullopt;
        scene.state.coins = 70;
        QTEST(scene.finaleTitle(), "title");
        QCOMPARE(scene.rewardLine(), reward + " 🪙  ·  баланс 70 🪙");
        // The first medallion goes by score even when someone else is the winner, as in the row
        // where the leader gave up.
        QCOMPARE(scene.medallion(0)["score"].toInt(), std::ranges::max(scores));
    }

    void namesAndTheBag()
    {
        EruditScene scene = sceneOf({0, 0, 0, 0});
        // The viewer's own chip keeps the account name, so "Я сама" must not appear. The family
        // emoji is one visible sign made of 8 UTF-16 units: counted by signs the name has 9 and
        // stays whole, counted by units it would have 16 and be cut.
        scene.nicknames = {{1, "Я сама"}, {2, "Борис 👨‍👩‍👧 Б"}};
        QStringList names;
        for (int i = 0; i < 4; ++i)
            names.append(scene.chip(i)["name"].toString());
        QCOMPARE(names, (QStringList{"Анна", "Борис 👨‍👩‍👧 Б", "Александ…", "Игрок"}));

        // The counts cover the Russian plural forms, among them 12, which takes букв although it
        // ends in 2. An exchange needs more than 6 letters in the bag, so 6 and 7 mark the border.
        const std::tuple<int, QString, QString> bags[] = {{21, "осталось 21 буква", "21 буква"}, {12, "осталось 12 букв", "12 букв"},
                                                          {7, "осталось 7 букв", "7 букв"}, {3, "осталось 3 буквы", "мешок почти пуст"},
                                                          {6, "осталось 6 букв", "мешок почти пуст"}, {0, "мешок пуст", "мешок почти пуст"}};
        for (const auto &[count, line, note] : bags) {
            scene.state.bagCount = count;
            QCOMPARE(scene.bagLine(), line);
            QCOMPARE(scene.exchangeNote(), note);
            QCOMPARE(scene.canExchange(), count > 6);
        }
    }

    void movesAreSeenFromScoresUntilTheServiceTellsThem()
    {
        EruditMoveLog log;
        EruditState state = sceneOf({20, 8}).state;
        state.lastMoveUserId = 2;
        state.lastMoveWords = {{"ИЛ", 3}, {"ОМ", 5}};
        log.observe(state);
        // The same state seen twice must not add a second line.
        log.observe(state);
        state.lastMoveUserId = 1;
        state.lastMoveWords = {{"СТОРОНА", 14}};
        // The words say 14 but the score rises by 64, and the log has to show the rise, since the
        // bonus is not part of the word's points.
        state.players[0].score += 64;
        log.observe(state);
        QCOMPARE(log.linesOf(1), QStringList{"сторона 64"});
        QCOMPARE(log.linesOf(2), QStringList{"ил, ом 8"});

        // The service's moves replace what was observed, which is why player 2 ends up with no
        // lines. The list is uneven on purpose: a word may be a string or an object, the number 5
        // is skipped, total goes before score, and a move without a user is dropped.
        log.setServerMoves(json::objects(json::parseObject(R"({"moves": [{"user_id": 1, "words": ["КОТ", {"word": "ОМ"}, 5], "total": 9, "score": 1},
            {"user_id": 1, "action": "pass"}, {"action": "pass"}, {"user_id": 1, "action": "exchange"}, {"user_id": 1.0, "score": 4},
            {"user_id": 1, "action": "surrender"}]})").value("moves").toArray()));
        QCOMPARE(log.linesOf(1), (QStringList{"кот, ом 9", "пас", "замена букв", "+4", "сдался"}));
        QVERIFY(log.linesOf(2).isEmpty());
    }

    void pointsFindTheirCells()
    {
        const EruditLayout layout = EruditLayout::fitting({420, 236}, 11);
        QCOMPARE(layout, (EruditLayout{20, {100, 10}, 11}));
        // A point on the border belongs to the cell after it: (120 - 100) / 20 = 1 across and (30
        // - 10) / 20 = 1 down.
        QCOMPARE(layout.cellFor({120, 30}), (EruditCell{1, 1}));
        // One point left of the board is outside. Rounding -1 / 20 towards zero would wrongly give
        // column 0.
        QCOMPARE(layout.cellFor({99, 20}), std::nullopt);
        // Points off the board can still have a neighbour: the centre of the first cell is at
        // (110, 20), 20 away and near enough, while the next point is 25 away and finds none.
        QCOMPARE(layout.neighbors({90, 20}), (QList<EruditCell>{{0, 0}}));
        QCOMPARE(layout.neighbors({85, 20}), QList<EruditCell>());
        // The point is the centre of cell (1, 1). The nearest cell comes first, then those 20 away
        // by row and column; the diagonal ones, about 28 away, are left out.
        QCOMPARE(layout.neighbors({130, 40}), (QList<EruditCell>{{1, 1}, {0, 1}, {1, 0}, {1, 2}, {2, 1}}));
    }

    void theRackKeepsItsOrderWhileItKeepsItsLength()
    {
        const EruditBoard board({}, 11);
        EruditHand hand;
        const auto order = [&] {
            QString letters;
            for (int position = 0; position < hand.rack().size(); ++position)
                letters += hand.rack()[hand.indexAt(position)];
            return letters;
        };
        hand.follow(rackOf("АБВГ"), board);
        hand.reorder(0, 2);
        QCOMPARE(order(), "БВАГ");
        // The rack is as long as before, so the order of places survives and Я takes over the
        // place of А: БВЯГ. The target -4 below is then held at the first place, which gives ГБВЯ.
        hand.follow(rackOf("ЯБВГ"), board);
        hand.reorder(3, -4);
        QCOMPARE(order(), "ГБВЯ");
        // A rack of another length drops the order and starts again as АБ.
        hand.follow(rackOf("АБ"), board);
        QRandomGenerator chance(1);
        for (const QString swapped : {"БА", "АБ", "БА", "АБ"}) {
            // A shuffle must change what is seen, so two letters swap each time, whatever the
            // generator gives. One letter cannot change, hence the false below.
            QVERIFY(hand.shuffle(chance));
            QCOMPARE(order(), swapped);
        }
        hand.follow(rackOf("А"), board);
        QVERIFY(!hand.shuffle(chance));
    }

private:
    // Lives as long as the test object, so the rows of the solver test share it; that test waits
    // for it to load before reading the words.
    EruditDictionary m_dictionary;
};

// Runs with a QCoreApplication and needs no display. The .moc include after it is required because
// a class with Q_OBJECT is defined in a .cpp file.
QTEST_GUILESS_MAIN(EruditRulesTest)
#include "erudit_rules_test.moc"
