/*
 * Drives the word game's page objects without a window, against a service that can refuse, delay
 * or lose answers. Sitting stands for Anna's running program: the tests act through her rack,
 * moves and hints, let the others act directly on the service, and then compare scene, toasts,
 * sounds and requests. Time is passed by the tests themselves, so polling and retries happen when
 * they ask for it. Much of it is about a request that was carried out while its answer never came:
 * nothing may then be done, paid or told twice.
 */
#include "erudit_chat.h"
#include "erudit_taps.h"
#include "games/words/erudit_game.h"
#include "kit/passing_time.h"
#include "kit/test_providers.h"
#include "platform/player/scripted_player.h"
#include "providers/games/hint_payments.h"
#include "services/games/erudit_dictionary.h"
#include "widgets/toast/app_toast.h"

using namespace std::chrono_literals;

namespace {

// Anna's client with a word game open, without a window.
struct Sitting : EruditChat
{
    // The program starts before its account is watched, and no page is open yet: a test first sets
    // up its game and then calls open().
    Sitting()
    {
        startProgram();
        time.watch(account);
    }

    void startProgram()
    {
        account.open();
        providers = std::make_unique<TestProviders>(account);
        // Waits for the dictionary, since verdicts and hints depend on it and the tests expect
        // them at once.
        resultOf(providers->all.games.dictionary.ensureLoaded());
    }
    // Takes things down from the user inwards: the page uses the providers, and these use the
    // account. The service goes on, so startProgram() afterwards meets whatever has happened
    // meanwhile.
    void endProgram()
    {
        page.reset();
        providers.reset();
        account.close();
    }
    // Can be called again, which replaces the page as if the user had left and come back. The
    // ports and the ids have to be set before page->open(), which starts the loading.
    void open(bool isToWatch = false)
    {
        page = std::make_unique<EruditGame>();
        page->setPorts({&providers->all.games, &providers->all.nicknames, &toasts});
        page->gameId = game;
        page->chatId = chat;
        page->myUserId = anna;
        page->spectator = isToWatch;
        page->open();
        time.settle();
    }
    void lay(const EruditTiles &tiles) { layByTaps(rack(), tiles); }
    void askHint()
    {
        page->hints()->ask();
        // The search for a move takes real time, unlike the rest, so it is waited for before the
        // passing time is settled.
        waitUntil([this] { return !page->hints()->isBusy(); });
        time.settle();
    }
    QString toast()                                         // what has been said since the last time
    {
        time.settle();
        const QVariantMap *shown = toasts.toasts()->last();
        const QString message = shown ? shown->value("message").toString() : QString();
        toasts.dismiss();
        return message;
    }
    QString sound()
    {
        time.settle();
        // Gives the part of the source after "jingle_" and clears it, so each sound is reported
        // once: a source ending in "jingle_523-90.wav" gives "523-90.wav", and the next call an
        // empty string unless something has sounded again.
        return players->all.isEmpty() ? QString() : std::exchange(players->all[0]->source, {}).section("jingle_", 1);
    }
    EruditRack &rack() { return *page->rack(); }
    EruditMoves &moves() { return *page->moves(); }
    const EruditScene &scene() { return page->table()->scene(); }
    const EruditTiles &pending() { return rack().hand().pending(); }
    qsizetype count(const char *method, const char *route) { return service.requests(method, route).size(); }

    // The order of the members counts. The scripted players are put into the account's machine
    // before any provider is made, and the page, declared last, is destroyed first. The plain
    // pointer to the players stays valid because the machine owns them.
    PassingTime time{service};
    TestAccount account{service, anna};
    ScriptedPlayers *players = static_cast<ScriptedPlayers *>((account.machine.machine.players = std::make_unique<ScriptedPlayers>()).get());
    std::unique_ptr<TestProviders> providers;
    AppToast toasts{nullptr};
    std::unique_ptr<EruditGame> page;
};

const QString sad = "392-120_330-120_262-260.wav";

} // namespace

class EruditGameTest : public QObject
{
    Q_OBJECT

private slots:
    void aFailedLoadIsToldUntilOneSucceeds()
    {
        Sitting s;
        s.begin({s.anna, s.boris});
        // Being refused reads differently for a spectator and for a player, and other failures
        // show their status. The last row succeeds without a readable game, so it has no number to
        // tell.
        const std::tuple<int, bool, QString> failures[] = {
            {403, true, "Партия закрыта для зрителей: ты не участник этого чата"}, {403, false, "Ты не участник этой партии"},
            {404, false, "Партия не найдена — возможно, уже завершена"}, {503, false, "Не удалось загрузить партию (503)"},
            {200, false, "Не удалось загрузить партию"}};
        for (const auto &[status, isToWatch, text] : failures) {
            // Lets the page of the previous round finish its requests, so that they don't meet the
            // new rule.
            s.time.settle();
            auto &refusal = s.service.on("GET", "/games/*").answer(status);
            s.open(isToWatch);
            QCOMPARE(s.page->table()->error(), text);
            refusal.remove();
        }
        // The last page is still open with its error. Nobody asks it to load, yet it recovers by
        // its own repeated reading.
        s.time.pass(10s, 1s);
        QVERIFY(s.scene().canAct());
        // Once a game is shown, a failed reading leaves it usable and says nothing.
        s.service.on("GET", "/games/*").answer(503);
        s.time.pass(10s, 1s);
        QVERIFY(s.scene().canAct() && s.page->table()->error().isEmpty());
    }

    void itLooksAgainOnlyWhileThereIsSomethingToSee()
    {
        Sitting s;
        s.begin({s.anna, s.boris});
        s.open();
        // Settles and forgets first, so only readings from the given stretch are counted. Two in
        // 20 seconds make one about every 10.
        const auto readingsIn = [&](milliseconds time) {
            s.time.settle();
            s.service.forgetRequests();
            s.time.pass(time, 1s);
            return s.service.requests("GET", QString("/games/%1").arg(s.game)).size();
        };
        QCOMPARE(readingsIn(20s), 2);
        s.page->setSeen(false);
        QCOMPARE(readingsIn(20s), 0);
        s.page->setSeen(true);

        s.act(s.boris, "surrender");
        QVERIFY(s.sound().endsWith("2093-300.wav"));
        QCOMPARE(readingsIn(20s), 0);
        // Neither a further reading of the finished game nor a new page on it may sound the end
        // again.
        resultOf(s.page->table()->refresh());
        s.open();
        QCOMPARE(s.sound(), "");
    }

    void anEndSoundsOnceItIsSeen()
    {
        Sitting s;
        s.begin({s.anna, s.boris});
        s.open();
        s.page->setSeen(false);
        s.act(s.boris, "surrender");
        QCOMPARE(s.sound(), "");
        // The page has learned of the end while unseen; only the sound waits. It comes with the
        // first setSeen(true), and the second brings none.
        QVERIFY(s.scene().isFinished());
        s.page->setSeen(true);
        QVERIFY(s.sound().endsWith("2093-300.wav"));
        s.page->setSeen(true);
        QCOMPARE(s.sound(), "");
    }

    void aLateReadingDoesNotUndoALaterOne()
    {
        Sitting s;
        s.begin({s.boris, s.anna});
        s.open();
        // This reading is answered with the board before Boris's word but arrives after the one
        // that shows it. The three tiles must stay.
        auto &slow = s.service.on("GET", "/games/*").once().hold();
        auto reading = s.page->table()->refresh();
        s.time.settle();
        s.play(s.boris, across(5, 4, "ЛЕС"));
        s.time.settle();
        slow.release();
        resultOf(std::move(reading));
        QCOMPARE(s.scene().state.board.size(), 3);
    }

    void theOthersLastMoveIsShownOnceWithoutSound()
    {
        Sitting s;
        s.begin({s.boris, s.anna});
        s.play(s.boris, across(5, 4, "ЛЕС"));
        s.open();
        // The times add up: nothing at 999 ms, three tiles from 1000 to 2479 ms, nothing again at
        // 2480. The others' word is thus marked for 1480 ms, beginning a second after the page
        // opens.
        for (const auto &[time, tiles] : {std::pair{999ms, 0}, {1ms, 3}, {1479ms, 3}, {1ms, 0}}) {
            s.time.pass(time, 500ms);
            QCOMPARE(s.page->table()->celebrating().size(), tiles);
        }
        QCOMPARE(s.sound(), "");
    }

    void tilesLaidOutOfTurnMeetTheOthersMove()
    {
        Sitting s;
        s.begin({s.boris, s.anna});
        s.open();
        s.lay(across(5, 4, "КОТ"));
        QCOMPARE(s.page->statusLine(), "«КОТ» — есть такое слово! 8 очков");
        QVERIFY(!s.page->canPressMain());
        s.rack().tapLetter(6);
        s.rack().tapCell(4, 5);                             // a blank: the question is open while Boris moves

        // МИР goes down from row 4 in column 5. Its М takes the cell of the open question about
        // the blank, and its И the cell of the laid О. The choice of "Я" then has no place to go,
        // and К and Т remain around the И as КИТ.
        s.play(s.boris, down(4, 5, "МИР"));
        s.time.settle();
        s.rack().chooseBlank("Я");
        QCOMPARE(s.pending(), across(5, 4, "К.Т"));
        QCOMPARE(s.page->statusLine(), "«КИТ» — есть такое слово! 8 очков");
        QVERIFY(s.page->canPressMain());

        // A rack that no longer matches the one the tiles were laid from takes them back.
        s.table().deal(s.anna, "КОТИКСА");
        resultOf(s.page->table()->refresh());
        QVERIFY(s.pending().isEmpty());
    }

    void aMoveBesideTheLaidTilesChangesTheirVerdict()
    {
        Sitting s;
        s.begin({s.anna, s.boris});
        s.play(s.anna, across(5, 4, "КОТ"));
        s.table().deal(s.anna, "ИК");
        s.open();
        // ИК continues the word on the board to КОТИК. Boris then puts С in front of it, and the
        // same two tiles make СКОТИК, so the verdict has to be worked out again without Anna
        // touching anything.
        s.lay(across(5, 7, "ИК"));
        QCOMPARE(s.rack().verdict().dictOk, true);
        s.play(s.boris, across(5, 3, "С"));
        s.time.settle();
        QCOMPARE(s.page->statusLine().section(" · ", 0, 0), "Слова «СКОТИК» нет");
    }

    void droppedTilesFindTheNearestFreeCell()
    {
        Sitting s;
        s.begin({s.boris, s.anna});
        s.play(s.boris, across(5, 4, "ЛЕС"));
        s.open();
        s.rack().setBoardArea({220, 236});                  // cells of 20, from (0, 10)
        const auto cellOf = [&](int index) { return s.rack().hand().laid(index) ? s.rack().hand().laid(index)->cell() : EruditCell{-1, -1}; };
        // Column 110 / 20 = 5 and row (125 - 10) / 20 = 5.75 give cell (5, 5), which is taken by
        // ЛЕС. The point lies in the lower part of it, so the free cell below, (6, 5), is the
        // nearest.
        s.rack().dropOnBoard(0, {110, 125});
        QCOMPARE(cellOf(0), (EruditCell{6, 5}));
        s.rack().dropOnBoard(0, {112, 143});
        QCOMPARE(cellOf(0), (EruditCell{6, 5}));            // put back where it was
        // The same point for another letter: now (6, 5) is taken too, and the letter stays in the
        // rack rather than land far from the finger.
        s.rack().dropOnBoard(1, {110, 125});
        QCOMPARE(cellOf(1), (EruditCell{-1, -1}));
        // Slightly outside the left edge still counts as the first column.
        s.rack().dropOnBoard(1, {-8, 20});
        QCOMPARE(cellOf(1), (EruditCell{0, 0}));

        // The panel can cover the lower rows of the board. Row (220 - 10) / 20 = 10.5 is still on
        // it, so the letter goes to (10, 1). At 260 the row would be 12.5, below the board, and
        // the letter returns to the rack.
        s.rack().dropOnPanel(1, {30, 220}, 0);              // over a zoomed board
        QCOMPARE(cellOf(1), (EruditCell{10, 1}));
        s.rack().dropOnPanel(1, {30, 260}, 4);
        QCOMPARE(cellOf(1), (EruditCell{-1, -1}));
        // A letter that comes back from the board takes its old place, whatever slot it was
        // dropped at. Only the second drop, from within the rack, moves it to slot 4.
        QCOMPARE(s.rack().letterAt(1), 1);
        s.rack().dropOnPanel(1, {30, 260}, 4);
        QCOMPARE(s.rack().letterAt(4), 1);
    }

    void aWordIsSentOnceAndCelebrated()
    {
        Sitting s;
        s.begin({s.anna, s.boris});
        s.open();
        s.lay(across(5, 4, "КоТ"));
        QCOMPARE(s.page->mainLabel(), "ХОДИТЬ  +8");
        auto &slow = s.service.on("POST", "/games/*/move").hold();
        // While the first request is held, a second word, a pass and the taking back of a tile
        // must all be without effect. Otherwise the laid tiles could differ from those sent.
        s.moves().playWord();
        s.moves().playWord();
        s.moves().pass();
        s.rack().tapCell(5, 4);
        QCOMPARE(s.pending().size(), 3);
        s.time.settle();
        slow.release();
        QCOMPARE(s.sound(), "523-90_587-90_659-220.wav");
        QCOMPARE(s.count("POST", "/games/*/move"), 1);
        QCOMPARE(s.scene().state.board, across(5, 4, "КоТ"));
        QCOMPARE(s.page->table()->celebrating().size(), 3);
        QVERIFY(s.pending().isEmpty() && !s.rack().isBusy());
    }

    void aRefusedWordStaysAndCanBeProposed()
    {
        Sitting s;
        s.begin({s.anna, s.boris});
        s.service.with([](standin::World &world) { world.games->refuseWord("КОТ"); });
        s.open();
        s.lay(across(5, 4, "КОТ"));
        // The first refusal comes in an answer of success that names the word, the second from the
        // service's own rules. Both have to leave the tiles where they are.
        s.service.on("POST", "/games/*/move").once().answer(200, QJsonObject{{"rejected_word", "КОТ"}});
        s.moves().playWord();
        QCOMPARE(s.toast(), "Такого слова нет в словаре: КОТ");
        s.moves().playWord();
        QCOMPARE(s.sound(), sad);
        QVERIFY(s.pending().size() == 3 && s.page->canPressMain());
        const auto sent = s.service.requests("POST", "/games/*/move");
        // A refusal settles the move, so trying again is a new one and needs its own key.
        QVERIFY(sent[0].header("Idempotency-Key") != sent[1].header("Idempotency-Key"));

        // The toast offers to propose the word, and that must still work when the page it came
        // from is gone.
        s.page.reset();
        s.toasts.act();
        QCOMPARE(s.toast(), "Заявка отправлена — слово рассмотрят");
    }

    void aMoveCountsAlsoWhenItsAnswerIsLost()
    {
        const std::function<void(Sitting &)> moves[] = {
            [](Sitting &s) {
                s.lay(across(5, 4, "КОТ"));
                s.moves().playWord();
            },
            [](Sitting &s) {
                s.rack().beginExchange();
                s.rack().tapLetter(0);
                s.moves().exchange();
            },
            [](Sitting &s) { s.moves().pass(); }};
        for (const auto &move : moves) {
            Sitting s;
            s.begin({s.anna, s.boris});
            s.open();
            // The rule set later is met first. The move is carried out and its answer lost; the
            // repetition gets 409, which has to be understood as already done and not as a
            // failure.
            s.service.on("POST", "/games/*/move").once().answer(409);           // to the second time
            s.service.on("POST", "/games/*/move").once().dropAnswer();
            move(s);
            QCOMPARE(s.toast(), "");
            QCOMPARE(s.table().turn(), s.boris);
            QVERIFY(!s.scene().isMyTurn() && !s.rack().isExchanging() && !s.rack().isBusy() && s.pending().isEmpty());
            const auto sent = s.service.requests("POST", "/games/*/move");
            // The same key on both requests lets the service recognise the repetition instead of
            // making a second move.
            QCOMPARE(sent[0].header("Idempotency-Key"), sent[1].header("Idempotency-Key"));
        }
    }

    void aMoveWithoutAnyAnswerShowsOnceTheConnectionIsBack()
    {
        Sitting s;
        s.begin({s.anna, s.boris});
        s.open();
        s.lay(across(5, 4, "КОТ"));
        s.service.cutSockets();
        // Without once(), every repetition loses its answer too, and with the sockets cut no event
        // comes either. The client cannot know the outcome, so it keeps the tiles and says so
        // until a reading shows the word on the board.
        s.service.on("POST", "/games/*/move").dropAnswer();
        s.moves().playWord();
        QCOMPARE(s.toast(), "Нет связи. Принят ли ход, будет видно, когда она вернётся");
        QCOMPARE(s.pending().size(), 3);
        QVERIFY(s.time.passUntil([&] { return s.pending().isEmpty(); }, 9s));
        QCOMPARE(s.scene().state.board, across(5, 4, "КОТ"));
    }

    void aFailedExchangeKeepsItsLetters()
    {
        Sitting s;
        s.begin({s.anna, s.boris});
        s.open();
        s.lay(across(5, 5, "К"));
        s.rack().beginExchange();
        QVERIFY(s.pending().isEmpty() && !s.page->canPressMain());
        // The rack is КОТИКС*, so these taps choose *, О, Т, drop О again and add К. Left are
        // three letters in the order of the taps, as the request below has them.
        for (const int index : {6, 1, 2, 1, 0})
            s.rack().tapLetter(index);
        s.service.on("POST", "/games/*/move").once().answer(402);
        s.moves().exchange();
        QCOMPARE(s.toast(), "Замена стоит 20 🪙 — не хватает монет");
        QCOMPARE(s.page->mainLabel(), "ЗАМЕНИТЬ 3");

        s.moves().exchange();
        s.time.settle();
        QCOMPARE(s.service.requests("POST", "/games/*/move").last().json().value("letters").toArray(), (QJsonArray{"*", "Т", "К"}));
        QVERIFY(!s.rack().isExchanging() && !s.scene().isMyTurn());
        // Only the exchange that succeeded is paid: 100 - 20 = 80.
        QCOMPARE(s.scene().balanceLine(), "Ваш баланс: 80 🪙");
    }

    void failuresOfTheOtherActionsAreTold()
    {
        Sitting s;
        s.begin({s.anna, s.boris});
        s.open();
        // Each action with its route, what is said when the service refuses and what is said when
        // the connection is lost. Passing has a text of its own and doesn't quote the service.
        const std::tuple<void (EruditMoves::*)(), QString, QString, QString> actions[] = {
            {&EruditMoves::pass, "/games/*/move", "Не получилось спасовать", "Нет связи. Принят ли ход, будет видно, когда она вернётся"},
            {&EruditMoves::surrender, "/games/*/surrender", "Не удалось сдаться: нельзя", "Не удалось сдаться — попробуй ещё раз"},
            {&EruditMoves::cancelGathering, "/games/*/cancel", "Не удалось отменить: нельзя", "Не удалось отменить — попробуй ещё раз"},
            {&EruditMoves::rematch, "/chats/*/games", "Реванш не вышел: нельзя", "Реванш не вышел — попробуй из чата"}};
        for (const auto &[act, route, refused, lost] : actions) {
            s.service.on("POST", route).once().answer(422, QJsonObject{{"message", "нельзя"}});
            (s.moves().*act)();
            QCOMPARE(s.toast(), refused);
            // Holds until removed, so that repeated tries fail as well. Nothing reaches the game
            // this way, and the next action finds it unchanged.
            auto &rule = s.service.on("POST", route).dropConnection();
            (s.moves().*act)();
            QCOMPARE(s.toast(), lost);
            rule.remove();
        }
    }

    void whoGivesUpWatchesTheOthers()
    {
        Sitting s;
        s.begin({s.boris, s.anna, s.clara});
        s.open();
        s.lay(across(6, 5, "КОТ"));
        // The service accepts the surrender and then answers as if it had failed. The page has to
        // look at the game before it says anything.
        s.service.on("POST", "/games/*/surrender").once().answer(502).afterActing();
        s.moves().surrender();
        QCOMPARE(s.toast(), "");
        QVERIFY(s.scene().isSpectator() && s.pending().isEmpty());
        // Opened as a player, not to watch, and still a spectator: that follows from the game's
        // state and not from how the page was opened.
        s.open();
        QVERIFY(s.scene().isSpectator());
        // Of three players only Clara is left now, which ends the game.
        s.act(s.boris, "surrender");
        s.time.settle();
        QVERIFY(s.scene().isFinished() && s.scene().canRematch());
    }

    void whoGivesUpAsTheConnectionBreaksWatchesOnceItIsBack()
    {
        Sitting s;
        s.begin({s.boris, s.anna, s.clara});
        s.open();
        s.lay(across(6, 5, "КОТ"));
        s.service.on("POST", "/games/*/surrender").once().dropAnswer();
        // With the readings cut off too, the page cannot check whether the surrender counted, so
        // here it does report a failure. Once they work again, it corrects itself.
        auto &state = s.service.on("GET", "/games/*").dropConnection();
        auto &moves = s.service.on("GET", "/games/*/moves").dropConnection();
        s.moves().surrender();
        QCOMPARE(s.toast(), "Не удалось сдаться — попробуй ещё раз");
        state.remove();
        moves.remove();
        s.time.pass(10s, 1s);
        QVERIFY(s.scene().isSpectator() && s.pending().isEmpty());
    }

    void anInvitationIsTakenUntilTheServiceKnows()
    {
        Sitting s;
        s.invite({s.boris, s.anna, s.clara});
        s.service.on("POST", "/games/*/accept").once().answer(503);
        s.open();
        s.time.pass(30s, 1s);
        QCOMPARE(s.scene().gatheringLine(), "⏳ Собираем игроков — 2 из 3");
        // One failed and one successful attempt in 30 seconds, and none after that. The line
        // counts Boris, who invited, and Anna.
        QCOMPARE(s.count("POST", "/games/*/accept"), 2);
    }

    void whoCancelsAGameIsNotToldOfItsEnd()
    {
        Sitting s;
        s.invite({s.anna, s.boris});
        s.open();
        const QSignalSpy cancelled(&s.moves(), &EruditMoves::cancelled);
        s.moves().cancelGathering();
        QCOMPARE(s.sound(), "");
        // The page leaves by the signal. It keeps showing the gathering meanwhile, so the end that
        // Anna caused herself is neither shown nor sounded.
        QVERIFY(cancelled.size() == 1 && s.scene().isGathering());
    }

    void hintsArePaidOnceForAPosition()
    {
        Sitting s;
        s.begin({s.anna, s.boris});
        s.open();
        EruditHints &hints = *s.page->hints();
        QCOMPARE(hints.note(), "30 🪙");
        s.askHint();
        const EruditTiles best = s.pending();
        QVERIFY(hints.isOnBoard() && hints.line().endsWith("— 1 из 20") && s.page->canPressMain());
        QCOMPARE(s.scene().coins(), 70);

        // Taking one tile back means that the hint no longer lies on the board. Asking again lays
        // the same one instead of going on to the next, and costs nothing.
        s.rack().tapCell(best[0].r, best[0].c);
        QVERIFY(!hints.isOnBoard());
        s.askHint();
        QCOMPARE(s.pending(), best);
        s.askHint();
        QVERIFY(hints.line().endsWith("— 2 из 20"));
        // From the second hint back to the first, and from there round to the last of the 20.
        hints.step(-1);
        hints.step(-1);
        QVERIFY(hints.line().endsWith("— 20 из 20"));

        // After two passes the board and the rack are as before, so the position is the one
        // already paid for, even on a new page. The balance stays at 70.
        s.pass(s.anna);
        s.pass(s.boris);
        s.open();
        QCOMPARE(s.page->hints()->note(), "оплачено · дальше");
        s.askHint();
        QCOMPARE(s.pending(), best);
        QCOMPARE(s.coinsOf(s.anna), 70);

        s.pass(s.anna);
        // A new word on the board makes a new position, and the next hint costs 30 again: 70 - 30
        // = 40.
        s.play(s.boris, across(5, 4, "ЛЕС"));
        s.time.settle();
        s.askHint();
        QCOMPARE(s.coinsOf(s.anna), 40);
    }

    void aHintIsNotPaidTwiceWhenItsAnswerIsLost_data()
    {
        QTest::addColumn<int>("status");                    // 0: none at all
        QTest::addColumn<QString>("closed");                // before it is asked for again
        QTest::newRow("no answer") << 0 << "nothing";
        QTest::newRow("no answer, the page closed") << 0 << "page";
        QTest::newRow("no answer, the program closed") << 0 << "program";
        QTest::newRow("a gateway gives up") << 504 << "nothing";
        QTest::newRow("it took too long") << 408 << "nothing";
    }
    void aHintIsNotPaidTwiceWhenItsAnswerIsLost()
    {
        QFETCH(int, status);
        QFETCH(QString, closed);
        Sitting s;
        s.begin({s.anna, s.boris});
        s.open();
        auto &charge = s.service.on("POST", "/games/*/hint-charge").once();
        // Either way the service has taken the coins, which the balance of 70 below confirms; the
        // client only sees no answer or an error.
        status ? charge.afterActing().answer(status) : charge.dropAnswer();
        s.askHint();
        QVERIFY(s.pending().isEmpty() && !s.toast().isEmpty());
        QCOMPARE(s.coinsOf(s.anna), 70);
        if (closed == "program") {
            s.endProgram();
            s.startProgram();
        }
        if (closed != "nothing")
            s.open();
        // Asking again also meets a refusal for haste on its way. After that the hint has to
        // appear with the balance still at 70, so the first payment has been recognised, even by a
        // restarted program.
        s.service.on("POST", "/games/*/hint-charge").once().answer(429);
        s.askHint();
        s.askHint();
        QVERIFY(s.page->hints()->isOnBoard());
        QCOMPARE(s.coinsOf(s.anna), 70);
    }

    void aPaymentIsKnownUntilTheGameHasEnded_data()
    {
        QTest::addColumn<bool>("isSeen");                   // its end
        QTest::newRow("on its page") << true;
        QTest::newRow("while the program is closed") << false;
    }
    void aPaymentIsKnownUntilTheGameHasEnded()
    {
        QFETCH(bool, isSeen);
        Sitting s;
        s.begin({s.anna, s.boris});
        s.open();
        s.askHint();
        const QString position = s.scene().position();
        // Looks up the providers at each call, because the program is restarted in between and the
        // old ones are gone.
        const auto isPaid = [&] { return s.providers->all.games.hintPayments.isPaid(s.game, position); };
        s.endProgram();
        if (!isSeen)
            s.act(s.boris, "surrender");
        s.startProgram();
        // The payment has outlived the restart. In the second row the game is already over, but
        // the program has had no chance to learn of it.
        QVERIFY(isPaid());
        if (isSeen) {
            s.open();
            QCOMPARE(s.page->hints()->note(), "оплачено · дальше");
            s.act(s.boris, "surrender");
        } else {
            s.service.cutSockets();
        }
        // In the second row no page is open, so the record has to be dropped without one.
        QVERIFY(s.time.passUntil([&] { return !isPaid(); }));
    }

    void nothingIsPaidForNothing()
    {
        Sitting s;
        s.begin({s.anna, s.boris}, "ЪЬЩ");
        s.open();
        s.askHint();
        QCOMPARE(s.toast(), "Из этих букв хода нет — монеты не списаны");

        s.table().deal(s.anna, "ЩИ");
        s.open();
        s.page->hints()->ask();
        // The rack changes while the search still runs, so its result belongs to a position that
        // is gone. It must be discarded silently and before any payment.
        EruditState changed = s.scene().state;              // before the search has ended
        changed.rack = rackOf("ЩЯ");
        s.page->table()->apply(changed);
        QTRY_VERIFY(!s.page->hints()->isBusy());
        QCOMPARE(s.toast(), "");
        QCOMPARE(s.count("POST", "/games/*/hint-charge"), 0);

        s.open();
        s.service.on("POST", "/games/*/hint-charge").once().answer(402);
        s.askHint();
        QCOMPARE(s.toast(), "Подсказка стоит 30 🪙 — не хватает монет (у тебя 100)");
        QVERIFY(s.pending().isEmpty());
        // A service that doesn't know this charge must not keep the user from the hint: it is
        // shown all the same.
        s.service.on("POST", "/games/*/hint-charge").once().answer(404);
        s.askHint();
        QCOMPARE(s.page->hints()->line(), "💡 «ЩИ» — единственный ход");
    }

    void aRefusedRematchLeadsToTheChatsGame()
    {
        Sitting s;
        s.begin({s.anna, s.boris});
        s.act(s.boris, "surrender");
        s.open();
        QSignalSpy found(&s.moves(), &EruditMoves::nextGameFound);
        // The service says that someone is already playing, but the chat has no new game to lead
        // to, so the text is all there is.
        s.service.on("POST", "/chats/*/games").once().answer(409, QJsonObject{{"message", "already_in_game"}});
        s.moves().rematch();
        QCOMPARE(s.toast(), "Кто-то из соперников уже играет другую партию");

        s.invite({s.boris, s.anna});                        // he was quicker
        // Now the refusal has a reason to be found in the chat. Asked twice, the page still
        // announces Boris's game only once, with game and chat.
        s.moves().rematch();
        s.moves().rematch();
        s.time.settle();
        QCOMPARE(found, (QList<QVariantList>{{s.game, s.chat, false}}));
        s.open();
        // Opening the page has accepted the invitation, and so the game has begun with Boris, who
        // invited.
        QCOMPARE(s.table().turn(), s.boris);
    }

    void theDemoNeverAsksTheService()
    {
        Sitting s;
        // This number marks the demo. Requests still under way are settled and forgotten first, so
        // the count at the end belongs to the demo alone.
        s.game = -1;
        s.time.settle();
        s.service.forgetRequests();
        s.open();
        s.lay(down(6, 7, "Ч") + down(7, 7, "И"));
        s.moves().playWord();
        // The two laid letters have left the rack and no new ones are drawn, which leaves five.
        QCOMPARE(s.scene().state.rack, rackOf("ОТЛН*"));
        QCOMPARE(s.scene().bagLine(), "осталось 69 букв · демо");
        QVERIFY(s.scene().canAct() && !s.scene().canSurrender());
        s.askHint();
        QVERIFY(s.page->hints()->isOnBoard());
        s.rack().beginExchange();
        // Tapped as second and then first, so the toast names Т before О.
        s.rack().tapLetter(1);
        s.rack().tapLetter(0);
        s.moves().exchange();
        QCOMPARE(s.toast(), "Демо: обмен Т, О");
        s.moves().pass();
        QCOMPARE(s.toast(), "Демо: пас");
        s.page->table()->setMovesOpen(true);
        s.time.pass(10s, 1s);
        QCOMPARE(s.page->table()->moves(), (QVariantList{QStringList(), QStringList{"мель 9"}}));
        // Covers the game itself, its moves and every action on it, after ten seconds in which an
        // ordinary page would have read again.
        QCOMPARE(s.count("GET", "/games/*") + s.count("GET", "/games/*/*") + s.count("POST", "/games/*/*"), 0);
    }
};

QTEST_GUILESS_MAIN(EruditGameTest)
#include "erudit_game_test.moc"
