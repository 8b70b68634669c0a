/*
 * Checks rules that reach across the service's domains by calling its routes as different people.
 * QtTest runs init before each test, so each starts with a new service, three people and a
 * personal chat between two of them. ask, list and isRefused go through the routes, while with()
 * reaches into the world directly to set up what a test needs. passTime moves the service's time
 * on, so time limits are reached without waiting. Within a test the order of calls matters, as
 * later steps build on the state that earlier ones left.
 */
#include "service/domains/channels.h"
#include "service/domains/games.h"
#include "service/domains/locations.h"
#include "service/domains/stories.h"
#include "service/domains/transcripts.h"
#include "service/games/sea_robot.h"
#include "service/games/word_game.h"
#include "service/samples/sample_world.h"
#include "service/samples/sound.h"

#include <QTest>

using namespace standin;
using namespace std::chrono_literals;

// What the parts of the service do to each other, without any client.
class DomainsTest : public QObject
{
    Q_OBJECT
private slots:
    // Ids belong to one service, so every field is set anew with it, m_chat included, which a test
    // may have pointed at a group.
    void init()
    {
        m_service = std::make_unique<Service>();
        m_service->start();
        m_anna = m_service->addUser("Анна");
        m_boris = m_service->addUser("Борис");
        m_clara = m_service->addUser("Clara");
        m_chat = m_service->personalChat(m_anna, m_boris);
    }

    void groupsFollowTheirAdministrators()
    {
        const Id group = m_service->group("Группа", m_anna, {m_boris});
        const QString path = QString("/chats/%1").arg(group);
        // The group wasn't made public, so Clara can't simply join and has to ask.
        QVERIFY(isRefused(m_clara, "POST", QString("/groups/%1/join").arg(group), 403));
        ask(m_clara, "POST", QString("/groups/%1/request-join").arg(group));
        // A second request while the first one waits is refused, and so the count below stays at
        // 1.
        QVERIFY(isRefused(m_clara, "POST", QString("/groups/%1/request-join").arg(group), 422));
        QCOMPARE(ask(m_anna, "GET", path)["pending_join_requests_count"].toInt(), 1);
        const QString requests = QString("/groups/%1/join-requests").arg(group);
        const Id request = list(m_anna, requests).at(0)["id"].toInteger();
        ask(m_anna, "POST", requests + '/' + QString::number(request), {{"action", "approve"}});
        QCOMPARE(ask(m_clara, "GET", path)["members_count"].toInt(), 3);

        ask(m_anna, "POST", path + QString("/members/%1/mute").arg(m_clara));
        QVERIFY(isRefused(m_clara, "POST", path + "/messages", 403, {{"text", "?"}}));
        // Boris is a plain member, so he can't remove anybody.
        QVERIFY(isRefused(m_boris, "DELETE", path + QString("/members/%1").arg(m_clara), 403));
        ask(m_anna, "DELETE", path + QString("/members/%1").arg(m_clara));
        QVERIFY(isRefused(m_clara, "GET", path, 403));
        // Removal also takes the group out of Clara's own list of chats.
        QCOMPARE(list(m_clara, "/chats").size(), 0);

        ask(m_clara, "POST", QString("/groups/%1/request-join").arg(group));
        // Adding Clara directly settles the request she has just made: the count goes from 1 back
        // to 0.
        ask(m_anna, "POST", path + "/members", {{"user_ids", QJsonArray{m_clara}}});
        QCOMPARE(ask(m_anna, "GET", path)["pending_join_requests_count"].toInt(), 0);
        // The mute from before her removal still holds after her return.
        QVERIFY(isRefused(m_clara, "POST", path + "/messages", 403, {{"text", "still?"}}));
        // Clara leaves first, so the refusal below comes from the group being public and not from
        // her being a member.
        ask(m_clara, "POST", path + "/leave");
        ask(m_anna, "PUT", path + "/group", {{"is_public", true}});
        QVERIFY(isRefused(m_clara, "POST", QString("/groups/%1/request-join").arg(group), 403));
        ask(m_anna, "DELETE", path);
        // 404 and not the 403 that an outsider gets: the group is gone for its members too.
        QVERIFY(isRefused(m_boris, "GET", path, 404));
    }

    void aGroupAlwaysHasAnOwner()
    {
        const Id group = m_service->group("Группа", m_anna, {m_boris, m_clara});
        const QString path = QString("/chats/%1").arg(group);
        // Builds paths such as "/chats/7/members/3/role".
        const auto member = [&](Id user, const char *what) { return path + QString("/members/%1/").arg(user) + what; };
        const QJsonObject admin{{"role", "admin"}};
        ask(m_anna, "PUT", member(m_clara, "role"), admin);
        // An administrator may mute a plain member, but can't hand out roles, nor mute the owner
        // or herself.
        QVERIFY(isRefused(m_clara, "PUT", member(m_boris, "role"), 403, admin));
        QVERIFY(isRefused(m_clara, "POST", member(m_anna, "mute"), 403));
        QVERIFY(isRefused(m_clara, "POST", member(m_clara, "mute"), 403));
        ask(m_clara, "POST", member(m_boris, "mute"));
        ask(m_anna, "POST", path + "/leave");
        // When the owner leaves, the group passes to Clara, the one administrator among those who
        // stay.
        QCOMPARE(ask(m_boris, "GET", path)["creator_id"].toInteger(), m_clara);
        ask(m_clara, "PUT", member(m_boris, "role"), admin);
        // Clara owns the group by now and leaves first, then Boris as the last member. After that
        // there is no group to ask for, hence 404.
        for (const Id last : {m_clara, m_boris})
            ask(last, "POST", path + "/leave");
        QVERIFY(isRefused(m_anna, "POST", QString("/groups/%1/request-join").arg(group), 404));
    }

    void storiesReachContactsUntilTheyEnd()
    {
        m_service->makeContacts(m_anna, m_boris);
        const Id id = m_service->with([&](World &world) {
            Story story;
            story.author = m_anna;
            story.type = "image";
            return world.stories->publish(story, {"a.png", "image/png", "picture"});
        });
        const auto groups = [&](Id user) { return ask(user, "GET", "/stories/feed")["groups"].toArray(); };
        // Boris is a contact of Anna's and sees her story; Clara is not, and gets no groups at
        // all.
        QCOMPARE(groups(m_boris).at(0)["has_unviewed"].toBool(), true);
        QCOMPARE(groups(m_clara).size(), 0);
        ask(m_boris, "POST", QString("/stories/%1/like").arg(id));
        QVERIFY(isRefused(m_anna, "POST", QString("/stories/%1/like").arg(id), 403));
        // Boris has only read the feed and liked the story, without calling its view route, and
        // still one view is counted.
        QCOMPARE(groups(m_anna).at(0)["stories"].toArray().at(0)["view_count"].toInt(), 1);
        ask(m_anna, "POST", QString("/contacts/%1/block").arg(m_boris));
        QCOMPARE(groups(m_boris).size(), 0);
        // Unblocking is enough to bring the story back; the two needn't become contacts again.
        ask(m_anna, "POST", QString("/contacts/%1/unblock").arg(m_boris));
        QCOMPARE(groups(m_boris).size(), 1);
        // Hiding works in one direction: Boris loses Anna's story, while Anna still gets the one
        // he publishes next.
        ask(m_anna, "POST", QString("/stories/%1/hidden-from").arg(id), {{"user_id", m_boris}});
        QCOMPARE(groups(m_boris).size(), 0);
        m_service->with([&](World &world) {
            return world.stories->publish({.author = m_boris, .type = "image"}, {"b.png", "image/png", "picture"});
        });
        // Her own group and that of Boris. His goes with his account, and hers a day later.
        QCOMPARE(groups(m_anna).size(), 2);
        ask(m_boris, "DELETE", "/user/account");
        QCOMPARE(groups(m_anna).size(), 1);
        m_service->passTime(24h);
        QCOMPARE(groups(m_anna).size(), 0);
    }

    void authorsWithSomethingNewComeFirst()
    {
        Id newest = 0;
        // Clara comes second, so hers is the newer story and its id is what stays in newest.
        for (const Id author : {m_boris, m_clara}) {
            m_service->makeContacts(m_anna, author);
            newest = m_service->with([author](World &world) {
                return world.stories->publish({.author = author, .type = "image"}, {"a.png", "image/png", "picture"});
            });
        }
        // With limit=1 the feed holds only the group that ranks first.
        const auto first = [this] { return ask(m_anna, "GET", "/stories/feed?limit=1")["groups"][0]["user"]["id"].toInteger(); };
        QCOMPARE(first(), m_clara);
        ask(m_anna, "POST", QString("/stories/%1/view").arg(newest));
        // Once Clara's story has been viewed, the older but unseen one of Boris goes ahead of it.
        QCOMPARE(first(), m_boris);
    }

    void callsEndOnceAndLeaveAMessage()
    {
        const QJsonObject wish{{"callee_id", m_boris}, {"type", "audio"}};
        QVERIFY(isRefused(m_anna, "POST", "/calls", 403, wish));            // they don't know each other
        m_service->makeContacts(m_anna, m_boris);
        const auto ring = [&] { return ask(m_anna, "POST", "/calls", wish)["call"]["id"].toInteger(); };
        // Reads the personal chat of Anna and Boris, where a call between them leaves its message.
        const auto lastStatus = [&] { return messages().last()["meta"]["call_status"].toString(); };
        const Id answered = ring();
        ask(m_boris, "POST", QString("/calls/%1/accept").arg(answered));
        QVERIFY(isRefused(m_anna, "POST", QString("/calls/%1/cancel").arg(answered), 409));
        // Both sides hang up. The second end must be accepted too, and must not write another
        // message.
        for (const Id person : {m_anna, m_boris})
            ask(person, "POST", QString("/calls/%1/end").arg(answered));
        QCOMPARE(lastStatus(), "completed");
        const auto unread = [&] { return ask(m_boris, "GET", "/chats/unread-count")["unread"].toInt(); };
        QCOMPARE(unread(), 0);
        ring();
        // Nobody answers within 65 seconds, so the call ends by itself as missed and, unlike the
        // answered one, leaves something unread for Boris.
        m_service->passTime(65s);
        QCOMPARE(lastStatus(), "missed");
        QCOMPARE(unread(), 1);
        const Id unanswered = ring();
        m_service->passTime(60s);
        // This cancel comes after a full minute of ringing. It is accepted, but the call counts as
        // missed and not as cancelled.
        ask(m_anna, "POST", QString("/calls/%1/cancel").arg(unanswered));
        QCOMPARE(lastStatus(), "missed");
        // Three calls, three messages: neither the second end nor the late cancel added one.
        QCOMPARE(messages().size(), 3);
        ask(m_boris, "PUT", "/call-settings", {{"incoming_calls_disabled", true}});
        // The two are contacts now, so this 403 comes from the setting and not from the rule
        // checked at the start.
        QVERIFY(isRefused(m_anna, "POST", "/calls", 403, wish));
    }

    void whoCallsAnewHasEndedTheirLastCall()
    {
        for (const Id other : {m_boris, m_clara})
            m_service->makeContacts(m_anna, other);
        ask(m_boris, "POST", newCall(m_anna, m_boris) + "/accept");
        // Anna never ended her call with Boris. Ringing Clara does it for her, and the message
        // checked below is the one in the chat with Boris.
        newCall(m_anna, m_clara);
        QCOMPARE(messages().last()["meta"]["call_status"].toString(), "completed");
    }

    void whoDeclinesDuringACallIsBusy()
    {
        for (const Id other : {m_anna, m_clara})
            m_service->makeContacts(m_boris, other);
        // Clara rings and Boris declines in the same way both times; only what he is doing
        // meanwhile differs.
        const auto statusOfADeclinedCall = [&] {
            ask(m_boris, "POST", newCall(m_clara, m_boris) + "/decline");
            const QString chat = QString("/chats/%1/messages").arg(m_service->personalChat(m_clara, m_boris));
            return list(m_clara, chat).last()["meta"]["call_status"].toString();
        };
        QCOMPARE(statusOfADeclinedCall(), "declined");
        // Boris is now in a call with Anna, which turns the same answer from "declined" into
        // "busy".
        ask(m_boris, "POST", newCall(m_anna, m_boris) + "/accept");
        QCOMPARE(statusOfADeclinedCall(), "busy");
    }

    void aPostIsAMessageWithOneReactionOfEachReader()
    {
        const auto [channel, post] = m_service->with([](World &world) {
            const Id channel = world.channels->add("News", "news", {});
            return std::pair(channel, world.channels->post(channel, "Rain"));
        });
        const QString path = QString("/news/channels/%1/").arg(channel), reactions = QString("/news/posts/%1/reactions").arg(post);
        // Muting needs a subscription, so the same request works only after subscribing.
        QVERIFY(isRefused(m_anna, "PUT", path + "mute", 403, {{"muted", true}}));
        ask(m_anna, "POST", path + "subscribe");
        ask(m_anna, "PUT", path + "mute", {{"muted", true}});
        ask(m_anna, "POST", reactions, {{"emoji", "👍"}});
        // The post's id is a message id as well, so both routes set the same reaction: the second
        // replaces the first and one row remains.
        ask(m_anna, "POST", QString("/messages/%1/react").arg(post), {{"emoji", "🔥"}});
        const QJsonArray rows = list(m_anna, reactions);
        QCOMPARE(rows.size(), 1);
        QCOMPARE(rows[0]["emoji"].toString(), "🔥");
        QVERIFY(rows[0]["reacted"].toBool());
    }

    void liveLocationsMoveUntilTheyRunOut()
    {
        m_service->setClock([now = QDateTime::currentDateTimeUtc()] { return now; });       // time passes by hand alone
        const Id message = m_service->with([&](World &world) {
            return world.locations->share(m_anna, m_chat, 55.75, 37.62, 900);
        });
        const QString share = QString("/location/live/%1").arg(message);
        // reached_at is a string only once the checkpoint has been reached.
        const auto reached = [&] {
            return list(m_boris, QString("/chats/%1/location/live").arg(m_chat)).at(0)["checkpoint"]["reached_at"].isString();
        };
        // The clock stands still between the two posts, so the second comes too soon and gets 429.
        // The four seconds then let the next move through.
        const auto moveTo = [&](double latitude) {
            const QJsonObject point{{"lat", latitude}, {"lng", 37.62}};
            ask(m_anna, "POST", share, {{"points", QJsonArray{point}}});
            QVERIFY(isRefused(m_anna, "POST", share, 429, {{"points", QJsonArray{point}}}));
            m_service->passTime(4s);
        };
        ask(m_anna, "PUT", share + "/checkpoint", {{"lat", 55.76}, {"lng", 37.62}, {"radius_m", 200}, {"title", "Парк"}});
        // A degree of latitude is about 111 km. From 55.755 to the checkpoint at 55.76 it is some
        // 560 m, outside the radius of 200 m; from 55.759 it is some 110 m, inside.
        moveTo(55.755);
        QVERIFY(!reached());
        moveTo(55.759);
        QVERIFY(reached());
        QCOMPARE(ask(m_boris, "GET", QString("/chats/%1").arg(m_chat))["live_locations"].toArray(), QJsonArray{m_anna});
        const Id notes = m_service->personalChat(m_boris, m_boris);
        // A forwarded location is a plain place: it keeps its coordinates, but neither goes on
        // moving nor shows the way taken.
        ask(m_boris, "POST", "/messages/forward", {{"message_ids", QJsonArray{message}}, {"chat_ids", QJsonArray{notes}}});
        const QJsonValue copy = list(m_boris, QString("/chats/%1/messages").arg(notes)).at(0)["attachments"].toArray().at(0);
        QVERIFY(copy["lat"].isDouble() && copy["live"].isUndefined() && copy["track"].isUndefined());
        // The share runs for 900 seconds, which is these 15 minutes; with the 8 seconds of the two
        // moves it is surely over.
        m_service->passTime(15min);
        QVERIFY(isRefused(m_anna, "POST", share, 409));
        QVERIFY(isRefused(m_boris, "DELETE", share, 403));
        ask(m_anna, "DELETE", share);                       // who has not heard that it is over
        const QJsonValue place = messages().at(0)["attachments"].toArray().at(0);
        // The default of true makes a missing field fail the check: it has to be there and be
        // false.
        QCOMPARE(place["active"].toBool(true), false);
        QVERIFY(!place["checkpoint"].isObject());
        // The last point that was accepted stays as the place.
        QCOMPARE(place["lat"].toDouble(), 55.759);
    }

    void aSeaBattleIsPlayedToItsEnd()
    {
        const QString path = newGame({{"mode", "open"}, {"neutral_ships", false}, {"invited_user_ids", QJsonArray{m_anna, m_boris}}});
        const QString games = QString("/chats/%1/games").arg(m_chat);
        // The chat has a game already, so another one is refused whoever asks.
        QVERIFY(isRefused(m_boris, "POST", games, 409, {{"invited_user_ids", QJsonArray{m_anna}}}));
        QJsonArray fleet;
        // Each ship keeps a free cell around it: the first covers x 0 to 3 in row 0, the one at x
        // 5 leaves column 4 empty, and the rows between stay free.
        const QList<std::pair<int, int>> places{{0, 0}, {0, 2}, {0, 4}, {0, 6}, {5, 0}, {5, 2}, {5, 4}};
        const QList<int> lengths{4, 3, 2, 2, 1, 1, 1};
        for (int i = 0; i < 7; ++i)
            fleet << QJsonObject{{"x", places[i].first}, {"y", places[i].second}, {"len", lengths[i]}, {"horizontal", true}};
        QJsonArray touching = fleet;
        // The cell (4, 1) meets the end of the first ship, (3, 0), only at a corner, and that is
        // enough for a refusal.
        touching[6] = QJsonObject{{"x", 4}, {"y", 1}, {"len", 1}, {"horizontal", true}};
        QVERIFY(isRefused(m_anna, "POST", path + "/placement", 422, {{"ships", touching}}));
        const auto status = [&] { return ask(m_anna, "GET", path)["game"]["status"].toString(); };
        // Anna may place her ships before Boris has accepted, but the game goes on gathering until
        // he does.
        ask(m_anna, "POST", path + "/placement", {{"ships", fleet}});
        QCOMPARE(status(), "gathering");
        ask(m_boris, "POST", path + "/accept");
        QCOMPARE(status(), "placing");
        for (const Id player : {m_anna, m_boris})           // Anna's may be placed anew until then
            ask(player, "POST", path + "/placement", {{"ships", fleet}});
        // With both fleets placed the battle has begun, and the ships are fixed.
        QVERIFY(isRefused(m_anna, "POST", path + "/placement", 409, {{"ships", fleet}}));
        QCOMPARE(ask(m_boris, "GET", path)["game"]["current_turn_user_id"].toInteger(), m_anna);

        const auto shoot = [&](Id player, int x, int y) {
            return ask(player, "POST", path + "/shoot", {{"x", x}, {"y", y}})["result"].toString();
        };
        // Both boards share one set of coordinates, with that of Boris 12 rows down: row 19 is his
        // row 7, where he has no ship.
        QCOMPARE(shoot(m_anna, 7, 19), "miss");
        // The miss has passed the turn to Boris, so Anna is refused even a cell that holds a ship.
        // His own miss gives the turn back.
        QVERIFY(isRefused(m_anna, "POST", path + "/shoot", 422, {{"x", 0}, {"y", 12}}));
        QCOMPARE(shoot(m_boris, 7, 7), "miss");
        // A hit keeps the turn, so Anna sinks all seven ships in a row. The last shot at each one
        // must report "sunk".
        for (int i = 0; i < 7; ++i) {
            QString result;
            for (int cell = 0; cell < lengths[i]; ++cell)
                result = shoot(m_anna, places[i].first + cell, 12 + places[i].second);
            QCOMPARE(result, "sunk");
            // The first ship lay at x 0 to 3 in row 12, so (4, 13) touches its end. The refusal
            // doesn't cost Anna her turn.
            if (i == 0)
                QVERIFY(isRefused(m_anna, "POST", path + "/shoot", 422, {{"x", 4}, {"y", 13}}));     // at its corner
        }
        QCOMPARE(ask(m_boris, "GET", path)["game"]["winner_id"].toInteger(), m_anna);
        QCOMPARE(ask(m_anna, "GET", "/games/leaderboard?type=sea_battle")["me"]["wins"].toInt(), 1);
    }

    void whoRefusesAnInvitationIsNotWaitedFor()
    {
        // newGame plays in m_chat, so the games below now belong to the group of three.
        m_chat = m_service->group("Группа", m_anna, {m_boris, m_clara});
        const QJsonArray all{m_anna, m_boris, m_clara};
        const auto game = [&](Id viewer, const QString &path) { return ask(viewer, "GET", path)["game"]; };
        const QString words = newGame({{"type", "erudit"}, {"invited_user_ids", all}});
        ask(m_boris, "POST", words + "/accept");
        // Clara gives up without having accepted, so the game starts with the other two instead of
        // waiting for her.
        ask(m_clara, "POST", words + "/surrender");
        QCOMPARE(game(m_clara, words)["status"].toString(), "active");
        QCOMPARE(game(m_clara, words)["players"].toArray().size(), 2);
        // Ends this game, because a chat with a game under way refuses the next one.
        ask(m_boris, "POST", words + "/surrender");

        const QString battle = newGame({{"neutral_ships", false}, {"invited_user_ids", all}});
        for (const Id player : {m_anna, m_boris})
            ask(player, "POST", battle + "/placement", {{"ships", anyFleet()}});
        // The other two have placed their ships already, so Clara's refusal alone starts the
        // battle.
        ask(m_clara, "POST", battle + "/surrender");
        const QJsonValue ship = game(m_boris, battle)["my_placement"]["ships"][0];
        // The row on his own board plus 12 gives the shared one: 3 becomes 15. "hit" needs this
        // first ship to be longer than one cell, or the answer would be "sunk".
        const QJsonObject shot{{"x", ship["x"]}, {"y", ship["y"].toInt() + 12}};        // on a board for two
        QCOMPARE(ask(m_anna, "POST", battle + "/shoot", shot)["result"].toString(), "hit");
        ask(m_boris, "POST", battle + "/surrender");

        const QString given = newGame({{"invited_user_ids", all}});
        // Anna made the game and gives up before anyone has joined, which calls it off.
        ask(m_anna, "POST", given + "/surrender");
        QCOMPARE(game(m_boris, given)["status"].toString(), "cancelled");
    }

    void peopleWithoutAClientPlayToTheEnd()
    {
        // Everyone counts as played by the service, Anna too, so both sides move without any calls
        // from here.
        m_service->with([&](World &world) { world.games->isPlayed = [](Id) { return true; }; });
        for (const QString type : {"sea_battle", "erudit"}) {
            const QString path = newGame({{"type", type}, {"invited_user_ids", QJsonArray{m_boris}}});
            const auto status = [&] { return ask(m_anna, "GET", path)["game"]["status"].toString(); };
            // The bound keeps a game that never ends from hanging the test; the check after the
            // loop then fails.
            for (int turn = 0; turn < 400 && status() != u"finished"; ++turn)
                m_service->passTime(1s);
            QCOMPARE(status(), "finished");
        }
    }

    void equalWinnersAreRankedByTheirLosses()
    {
        m_service->with([&](World &world) {
            // Five wins each, but three losses against one, so Anna comes second.
            world.games->setResults("erudit", m_anna, 5, 3);
            world.games->setResults("erudit", m_boris, 5, 1);
        });
        QCOMPARE(ask(m_anna, "GET", "/games/leaderboard?type=erudit")["me"]["rank"].toInt(), 2);
    }

    void theRobotAnswersAWord()
    {
        const QString path = newGame({{"type", "erudit"}, {"vs_bot", true}, {"invited_user_ids", QJsonArray{m_anna}}});
        const auto state = [&] { return ask(m_anna, "GET", path)["game"].toObject(); };
        const Id game = state()["id"].toInteger();
        // Replaces whatever letters Anna drew with the two that her word needs.
        m_service->with([&](World &world) { world.games->wordGame(game).deal(m_anna, "УМ"); });
        const auto word = [&](int row, int column) {
            const QJsonObject first{{"r", row}, {"c", column}, {"letter", "У"}}, second{{"r", row}, {"c", column + 1}, {"letter", "М"}};
            return QJsonObject{{"action", "place"}, {"tiles", QJsonArray{first, second}}};
        };
        // The same word is refused in the corner and accepted at (5, 5), so it is the place that
        // decides.
        QVERIFY(isRefused(m_anna, "POST", path + "/move", 422, word(0, 0)));
        ask(m_anna, "POST", path + "/move", word(5, 5));
        QCOMPARE(state()["board"].toArray().size(), 2);
        // One second is enough for the robot's move: the turn is Anna's again and two moves are
        // listed.
        m_service->passTime(1s);
        QCOMPARE(state()["current_turn_user_id"].toInteger(), m_anna);
        QCOMPARE(list(m_anna, path + "/moves").size(), 2);
    }

    void aVoiceMessageIsMeasuredAndWrittenDown()
    {
        // The form's is_voice makes the type "voice", and the duration is measured from the three
        // seconds of sound, not sent along.
        const Id message = m_service->sendFile(m_boris, m_chat, "voice_1.wav", voice(1, 3), {{"is_voice", true}});
        const QJsonValue attached = messages().at(0)["attachments"].toArray().at(0);
        QCOMPARE(attached["duration"].toInt(), 3);
        QCOMPARE(attached["type"].toString(), "voice");
        const QString path = QString("/messages/%1/").arg(message);
        QCOMPARE(ask(m_anna, "POST", path + "transcribe")["status"].toString(), "queued");
        // The transcript moves on with time alone: 45 after one second, done after three.
        m_service->passTime(1s);
        QCOMPARE(ask(m_anna, "GET", path + "transcript")["progress"].toInt(), 45);
        m_service->passTime(2s);
        QCOMPARE(ask(m_anna, "GET", path + "transcript")["status"].toString(), "done");

        const Id deleted = m_service->sendFile(m_boris, m_chat, "voice_2.wav", voice(2, 1), {{"is_voice", true}});
        ask(m_anna, "POST", QString("/messages/%1/transcribe").arg(deleted));
        ask(m_boris, "DELETE", QString("/messages/%1?for_all=1").arg(deleted));
        // The message went while its transcript was still in work. Nothing is checked afterwards:
        // passing the time without an error is the test.
        m_service->passTime(3s);                            // nobody waits for it any more
    }

    void codesRunOut()
    {
        // The id 0 stands for a caller who hasn't signed in.
        const QJsonValue code = ask(0, "POST", "/auth/qr", {{"platform", "windows"}});
        const QString path = QString("/auth/qr/%1?secret=%2").arg(code["token"].toString(), code["secret"].toString());
        QCOMPARE(ask(0, "GET", path)["status"].toString(), "pending");
        // After a minute the code answers 410, although the secret is still the right one.
        m_service->passTime(60s);
        QVERIFY(isRefused(0, "GET", path, 410));

        QJsonObject proof{{"phone", "+79123456789"}};
        ask(m_anna, "POST", "/profile/phone/request-sms", proof);
        // The code is the one really sent, so only the 15 minutes can be the reason for the
        // refusal.
        proof["code"] = m_service->letters().constLast().code;
        m_service->passTime(15min);
        QVERIFY(isRefused(m_anna, "POST", "/profile/phone/confirm", 422, proof));
    }

    void theSampleWorldIsWhole()
    {
        const QList<SignIn> people = addSampleWorld(*m_service);
        QCOMPARE(people.size(), 6);             // three of this test's own
        // The sample world has an Anna of its own, so she is looked up by address; m_anna is the
        // one from init.
        const Id anna = m_service->with([](World &world) {
            const auto isAnna = [](const auto &entry) { return entry.second.email == "anna@example.org"; };
            return std::find_if(world.users.begin(), world.users.end(), isAnna)->first;
        });
        int count = 0;
        for (const QJsonValue chat : list(anna, "/chats")) {
            const QString path = QString("/chats/%1/messages?limit=500").arg(chat["id"].toInteger());
            const QJsonArray page = list(anna, path);
            count += page.size();
            QString time;
            for (const QJsonValue message : page) {
                // Times are compared as text, which needs them all in one format. The empty string
                // at the start comes before any of them.
                QVERIFY2(time <= message["created_at"].toString(), qPrintable(path));
                time = message["created_at"].toString();
            }
            // Pages run from old to new, so the end of the page must be the message that the list
            // of chats shows.
            QCOMPARE(chat["last_message"]["id"], page.last()["id"]);
        }
        QVERIFY(count > 500);
    }

private:
    // QJsonValue reads on with ["key"], which QJsonObject's own references don't.
    QJsonValue ask(Id user, const QString &method, const QString &path, const QJsonObject &body = {})
    {
        // A refusal isn't caught here, so each ask also checks that the call is accepted.
        return m_service->call(user, method, path, body).object();
    }

    QJsonArray list(Id user, const QString &path) { return m_service->call(user, "GET", path).array(); }
    QJsonArray messages() { return list(m_anna, QString("/chats/%1/messages").arg(m_chat)); }

    // Leaves the call ringing and returns its path, to which a test adds "/accept" or "/decline".
    QString newCall(Id caller, Id callee)
    {
        const QJsonValue call = ask(caller, "POST", "/calls", {{"callee_id", callee}, {"type", "audio"}})["call"];
        return QString("/calls/%1").arg(call["id"].toInteger());
    }

    // Anna is always the one who starts the game, and it belongs to whichever chat m_chat names at
    // the time.
    QString newGame(const QJsonObject &wish)
    {
        const QJsonValue game = ask(m_anna, "POST", QString("/chats/%1/games").arg(m_chat), wish)["game"];
        return QString("/games/%1").arg(game["id"].toInteger());
    }

    // True only for a refusal with just this status. A call that goes through or is refused with
    // another status gives false, and other exceptions pass on.
    bool isRefused(Id user, const QString &method, const QString &path, int status, const QJsonObject &body = {})
    {
        try {
            m_service->call(user, method, path, body);
        } catch (const Refusal &refusal) {
            return refusal.status == status;
        }
        return false;
    }

    std::unique_ptr<Service> m_service;
    Id m_anna = 0;
    Id m_boris = 0;
    Id m_clara = 0;
    // The chat that messages() and newGame() work on.
    Id m_chat = 0;
};

// Needs no display. The moc file is included below because the Q_OBJECT class is defined in this
// source file and not in a header.
QTEST_GUILESS_MAIN(DomainsTest)
#include "domains_test.moc"
