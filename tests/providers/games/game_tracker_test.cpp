#include "kit/manual_clock.h"
#include "kit/test_client.h"
#include "providers/games/game_turn_cache.h"
#include "providers/games/sea_battle_tracker.h"
#include "service/service.h"
#include "services/games/sea_battle_service.h"
#include "utils/json.h"
#include "utils/utc.h"

#include <QSignalSpy>

using namespace std::chrono_literals;

namespace {

constexpr qint64 me = 1, other = 2;

QJsonObject game(qint64 id, qint64 chat, const QString &status = "active", qint64 turn = other, QList<qint64> players = {me, other})
{
    QJsonArray seats;
    for (const qint64 player : players)
        seats << QJsonObject{{"user_id", player}, {"join_order", seats.size()}};
    return {{"id", id}, {"chat_id", chat}, {"status", status}, {"type", "sea_battle"}, {"current_turn_user_id", turn}, {"players", seats}};
}

QJsonObject with(QJsonObject object, const QString &key, const QJsonValue &value)
{
    object[key] = value;
    return object;
}

}

// The calls that both games share, and what is kept of their answers.
class GameTrackerTest : public QObject
{
    Q_OBJECT

    struct Client
    {
        standin::Service service;
        TestClient client{service.start(), service.issueToken(service.addUser("Анна"))};
        SeaBattleService games{client.api};
        SeaBattleTracker tracker{games, [] { return me; }};
        GameTurnCache turns{games};
    };
    std::unique_ptr<Client> m;

    standin::Rule &answer(const QString &path, const QJsonValue &body) { return m->service.on("GET", path).answer(200, json::compact(body)); }
    int asked(const QString &path) { return rest(), int(m->service.requests("GET", path).size()); }
    QList<qint64> ids() const
    {
        QList<qint64> found;
        for (const TrackedGame &tracked : m->tracker.games())
            found << tracked.id;
        return found;
    }
    void startWith(const QJsonArray &games)
    {
        answer("/games/mine", games);
        m->tracker.resumeAccount();
        QTRY_COMPARE(ids().size(), games.size());
    }

private slots:
    void init() { m = std::make_unique<Client>(); }
    void cleanup()
    {
        rest();
        m.reset();
    }

    void listsAreReadInAllTheirForms_data()
    {
        QTest::addColumn<int>("status");
        QTest::addColumn<QByteArray>("body");
        QTest::addColumn<QList<qint64>>("expected");
        const auto row = [](const char *name, int status, const char *body, QList<qint64> ids) { QTest::newRow(name) << status << QByteArray(body) << ids; };
        row("one game", 200, R"({"game": {"id": 5, "status": "active"}})", {5});
        row("wrapped", 200, R"({"games": [{"id": 5}, 7]})", {5});
        row("those that are over", 200, R"([{"id": 1, "status": "finished"}, {"id": 2}, {"id": 3, "status": "cancelled"}, {"id": 4, "status": "x"}])", {2, 4});
        row("no list", 200, R"({"games": "none"})", {});
        row("unknown route", 404, "{}", {});
    }
    void listsAreReadInAllTheirForms()
    {
        QFETCH(int, status);
        QFETCH(QByteArray, body);
        m->service.on("GET", "/games/mine").answer(status, body);
        QList<qint64> found;
        for (const QJsonObject &entry : resultOf(m->games.myGames()))
            found << entry["id"].toInteger();
        QTEST(found, "expected");
    }

    void aChatIsAskedAgainForItsActiveGame_data()
    {
        QTest::addColumn<int>("first");                     // 200 lists a finished game
        QTest::addColumn<int>("second");                    // 200 a running one
        QTest::addColumn<int>("expected");                  // the game, 0 for none, or the failure's status
        QTest::newRow("none left") << 200 << 200 << 9;
        QTest::newRow("needs the filter") << 422 << 200 << 9;
        QTest::newRow("knows neither") << 404 << 404 << 0;
        QTest::newRow("first fails") << 500 << 200 << 500;
        QTest::newRow("second is refused") << 200 << 422 << 422;
    }
    void aChatIsAskedAgainForItsActiveGame()
    {
        QFETCH(int, first);
        QFETCH(int, second);
        m->service.on("GET", "/chats/7/games").answer([=](const standin::Request &request) {
            const bool isFiltered = request.query.hasQueryItem("status");
            return standin::Answer({{"game", isFiltered ? game(9, 7) : game(8, 7, "finished")}}, isFiltered ? second : first);
        });
        int outcome = 0;
        try {
            outcome = resultOf(m->games.activeGameForChat(7)).value_or(QJsonObject())["id"].toInt();
        } catch (const ApiException &error) {
            outcome = *error.status;
        }
        QTEST(outcome, "expected");
    }

    void myMoveComesFirstAndInvitationsBeforeTheRest()
    {
        const QJsonArray invited{QJsonObject{{"user_id", other}, {"join_order", 1}}, QJsonObject{{"user_id", me}, {"accepted", false}}};
        QJsonObject timed = with(game(2, 12, "active", me), "current_turn_since", 17);
        timed["last_move_at"] = "2026-01-15T09:00:00Z";
        startWith({game(9, 19, "gathering"), with(game(8, 18, "gathering"), "players", invited), game(7, 17), timed, game(3, 13, "active", me)});
        QCOMPARE(ids(), (QList<qint64>{3, 2, 7, 8, 9}));
        QCOMPARE(m->tracker.myGame(8)->playerIds, (QList<qint64>{me, other}));
        QCOMPARE(m->tracker.myGame(7)->currentTurnColorIndex(), 1);
        QCOMPARE(m->tracker.myGame(2)->turnSince, QDateTime({2026, 1, 15}, {9, 0}, utc));
    }

    void anEventAsksOnlyForWhatItMayHaveChanged_data()
    {
        QTest::addColumn<QJsonObject>("event");
        QTest::addColumn<QList<int>>("expected");           // requests for game 5, game 6, and chats
        const auto row = [](const char *name, QJsonObject event, QList<int> counts) { QTest::newRow(name) << event << counts; };
        row("my game", {{"game_id", 5}, {"chat_id", 7}}, {1, 0, 0});
        row("named within", {{"game", QJsonObject{{"id", 6}, {"chat_id", 8}}}}, {0, 1, 0});
        row("another game", {{"game_id", 50}, {"chat_id", 7}}, {0, 0, 1});
        row("no game, my chat", {{"chat_id", 7}}, {1, 1, 0});
        row("no game, another chat", {{"chat_id", 70}}, {1, 1, 1});
    }
    void anEventAsksOnlyForWhatItMayHaveChanged()
    {
        QFETCH(QJsonObject, event);
        startWith({game(5, 7), game(6, 8)});
        m->service.on("GET", "/games/*").answer(500);
        m->service.on("GET", "/chats/*/games").answer(500);
        m->tracker.onGameEvent(GameEvent::fromJson(event));
        QTEST((QList{asked("/games/5"), asked("/games/6"), asked("/chats/*/games")}), "expected");
        QCOMPARE(ids(), (QList<qint64>{6, 5}));
    }

    void theAnswerToTheNewestRequestCounts()
    {
        standin::Rule &scan = answer("/games/mine", QJsonArray{game(4, 7), game(6, 8)}).hold();
        standin::Rule &older = answer("/chats/7/games", QJsonArray{game(5, 7)}).once().hold();
        m->tracker.resumeAccount();
        auto first = m->tracker.checkChat(7);
        QTRY_COMPARE(older.waiting() + scan.waiting(), 2);
        answer("/chats/7/games", QJsonArray{game(9, 7)});
        resultOf(m->tracker.checkChat(7));
        older.release();
        scan.release();
        resultOf(std::move(first));
        QTRY_COMPARE(ids(), (QList<qint64>{9, 6}));
        QCOMPARE(m->tracker.liveByChat()[7].id, 9);
    }

    void aMoveDuringAReadIsNotMissed()
    {
        startWith({game(5, 7)});
        standin::Rule &slow = answer("/games/5", game(5, 7)).once().hold();
        m->tracker.onGameEvent({5, 7});
        QTRY_COMPARE(slow.waiting(), 1);
        answer("/games/5", QJsonObject{{"game", game(5, 7, "active", me)}});
        m->tracker.onGameEvent({5, 7});
        m->tracker.onGameEvent({5, 7});
        slow.release();
        QTRY_VERIFY(m->tracker.topGame()->isTurnOf(me));
        QCOMPARE(asked("/games/5"), 2);
    }

    void gamesThatAreOverOrGoneLeave()
    {
        startWith({game(4, 6), game(5, 7), game(6, 8)});
        answer("/games/4", game(4, 6, "finished"));
        m->service.on("GET", "/games/5").answer(404);
        m->service.on("GET", "/games/6").answer(503);
        resultOf(m->tracker.refreshCurrent());
        QCOMPARE(ids(), QList<qint64>{6});
        QCOMPARE(m->tracker.liveByChat().keys(), QList<qint64>{8});
        answer("/chats/8/games", QJsonArray());
        resultOf(m->tracker.checkChat(8));
        QVERIFY(ids().isEmpty() && m->tracker.liveByChat().isEmpty());
    }

    void aSummaryWithoutPlayersIsReadOnceToLearnWhoseItIs()
    {
        answer("/chats/7/games", QJsonArray{game(5, 7, "gathering", other, {})});
        answer("/games/5", with(game(5, 7, "gathering", other, {other, 3}), "type", QJsonValue()));
        startWith({});
        resultOf(m->tracker.checkChat(7));
        QCOMPARE(ids(), QList<qint64>{5});
        QTRY_VERIFY(ids().isEmpty());
        QCOMPARE(m->tracker.liveByChat()[7].type, "sea_battle");
        resultOf(m->tracker.checkChat(7));
        QCOMPARE(asked("/games/5"), 1);
    }

    void allGamesAreListedAtMostOnceAMinute()
    {
        ManualClock clock;
        answer("/games/5", game(5, 7));
        startWith({game(5, 7)});
        for (const auto &[pause, scans] : {std::pair(0s, 2), {59s, 2}, {1s, 3}}) {
            clock.sleep(pause);
            resultOf(m->tracker.recheck());
            QCOMPARE(asked("/games/mine"), scans);
        }
        QCOMPARE(asked("/games/5"), 3);
    }

    void nothingOfAnAccountThatWasLeftComesBack()
    {
        startWith({game(5, 7)});
        standin::Rule &slow = answer("/chats/8/games", QJsonArray{game(6, 8)}).hold();
        auto check = m->tracker.checkChat(8);
        QTRY_COMPARE(slow.waiting(), 1);
        m->tracker.forgetAccount();
        slow.release();
        resultOf(std::move(check));
        resultOf(m->tracker.recheck());
        QVERIFY(ids().isEmpty() && m->tracker.liveByChat().isEmpty());
        startWith({game(9, 7)});
    }

    void turnsOfOthersAreAskedForSparingly()
    {
        ManualClock clock;
        QSignalSpy changes(&m->turns, &GameTurnCache::changed);
        m->service.on("GET", "/games/5").answer(500);
        QVERIFY(!m->turns.turnFor(5) && !m->turns.turnFor(5));
        QCOMPARE(asked("/games/5"), 1);
        clock.sleep(30s);
        m->turns.turnFor(5);
        QCOMPARE(asked("/games/5"), 1);
        QCOMPARE(changes.size(), 0);

        answer("/games/5", game(5, 7, "active", other));
        clock.sleep(1ms);
        QTRY_COMPARE(m->turns.turnFor(5), other);
        answer("/games/5", game(5, 7, "active", me));
        m->turns.onGameEvent({5, 7});
        QTRY_COMPARE(m->turns.turnFor(5), me);
        QCOMPARE(asked("/games/5"), 3);
    }

    void turnsAreForgottenWithTheAccount()
    {
        answer("/games/5", game(5, 7));
        QTRY_COMPARE(m->turns.turnFor(5), other);
        standin::Rule &slow = answer("/games/6", game(6, 8)).once().hold();
        m->turns.turnFor(6);
        QTRY_COMPARE(slow.waiting(), 1);

        m->turns.forgetAccount();
        QVERIFY(!m->turns.turnFor(5));
        answer("/games/6", game(6, 8, "active", me));
        QTRY_COMPARE(m->turns.turnFor(6), me);
        slow.release();
        rest();
        QCOMPARE(m->turns.turnFor(6), me);
    }
};

QTEST_MAIN(GameTrackerTest)
#include "game_tracker_test.moc"
