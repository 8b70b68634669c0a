#include "kit/passing_time.h"
#include "kit/test_client.h"
#include "platform/room/scripted_room.h"
#include "providers/calls/call_provider.h"
#include "providers/media/audio_focus.h"
#include "services/transport/web_socket_service.h"

#include <QLoggingCategory>

using namespace std::chrono_literals;
using enum CallState;
using Connection = MediaRoom::Connection;
using Trouble = CallProvider::Trouble;

namespace {

// Anna's calls, at a service where the test plays Boris and her other devices.
struct Phone
{
    explicit Phone(bool hasSocket = true)
    {
        for (const standin::Id other : {boris, clara})
            service.makeContacts(anna, other);
        cameras.cameras = {ScriptedCameras::front()};
        cameras.size = {64, 36};
        QObject::connect(&call, &CallProvider::troubled, [this](Trouble trouble) { troubles << trouble; });
        if (!hasSocket)
            return;
        socket.subscribeToUser(anna);
        socket.connect();
        waitUntil([this] { return !service.channels(anna).isEmpty(); });
    }

    qint64 place(const QString &type = "video")
    {
        call.initiateCall(boris, type);
        time.settle();
        return call.activeCallId().value_or(0);
    }
    qint64 ring(const QString &type = "video", standin::Id caller = 0)       // Boris, unless it says otherwise
    {
        const QByteArray answer = service.call(caller ? caller : boris, "POST", "/calls", {{"callee_id", anna}, {"type", type}}).body;
        time.settle();
        return QJsonDocument::fromJson(answer)["call"]["id"].toInteger();
    }
    qint64 talk(const QString &type = "video")
    {
        const qint64 id = place(type);
        say(boris, id, "accept");
        room().setOther(MediaRoom::Participant());
        return id;
    }
    void say(standin::Id who, qint64 id, const QString &what)
    {
        service.call(who, "POST", QString("/calls/%1/%2").arg(id).arg(what));
        time.settle();
    }
    void pass(milliseconds span) { time.pass(span, 250ms); }
    QStringList told()                                      // "accept", "end" ...
    {
        time.settle();
        QStringList steps;
        for (const standin::Request &request : service.requests("POST", "/calls/*/*"))
            steps << request.path.section('/', -1);
        return steps;
    }
    ScriptedRoom &room() const { return *rooms.open.last(); }
    int openCameras() const { return int(cameras.done.filter("open ").size() - cameras.done.filter("close ").size()); }
    int sendingRooms() const
    {
        return int(std::ranges::count_if(rooms.open, [](const ScriptedRoom *room) { return room->isMicrophoneOn || room->isCameraOn; }));
    }
    bool isSilentAndDark() const { return sounds.repeating.isEmpty() && sendingRooms() == 0 && openCameras() <= 0; }

    standin::Service service;
    PassingTime time{service};
    const QString origin = service.start();
    const standin::Id anna = service.addUser("Анна"), boris = service.addUser("Борис"), clara = service.addUser("Клара");
    TestClient client{origin, service.issueToken(anna, "laptop")};
    WebSocketService socket{client.api};
    ScriptedRooms rooms;
    ScriptedCameras cameras;
    ScriptedSounds sounds;
    AudioFocus audioFocus;
    QList<Trouble> troubles;
    CallProvider call{{client.api, socket, rooms, cameras, sounds, audioFocus}};
};

PushMessage pushOf(qint64 callId, const QString &type = "audio")
{
    return {{{"type", "call"}, {"call_id", QString::number(callId)}, {"call_type", type}}};
}

} // namespace

class CallProviderTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { QLoggingCategory::setFilterRules("*.info=false"); }

    void aPlacedCallRingsIsTakenAndEnded()
    {
        Phone phone;
        phone.rooms.isSlow = true;
        const qint64 id = phone.place();
        QVERIFY(!resultOf(phone.call.initiateCall(phone.boris, "video")));      // a double click
        QCOMPARE(phone.service.requests("POST", "/calls").size(), 1);
        QVERIFY(!phone.call.ringbackPlaying());
        phone.room().admit();
        QCOMPARE(phone.sounds.repeating, QStringList{"ringback"});
        QCOMPARE(phone.call.accountHold(), AccountHold::inCall);

        phone.room().setOther(MediaRoom::Participant());    // sooner than the service's word
        QCOMPARE(phone.call.state(), active);
        QVERIFY(phone.sounds.repeating.isEmpty());
        phone.pass(2s);
        phone.say(phone.boris, id, "accept");
        phone.pass(1s);
        QCOMPARE(phone.call.callDuration(), 3s);
        QVERIFY(phone.room().isMicrophoneOn && phone.room().picturesSent > 0);

        phone.call.toggleCamera();
        phone.call.toggleMic();
        QVERIFY(phone.isSilentAndDark());
        QVERIFY(phone.room().isOnSpeaker);
        phone.call.toggleCamera();
        QCOMPARE(phone.openCameras(), 1);

        phone.call.endCall();
        QCOMPARE(phone.call.state(), idle);
        QVERIFY(phone.isSilentAndDark());
        QCOMPARE(phone.told(), QStringList{"end"});
        phone.time.pass(699ms);
        QCOMPARE(phone.rooms.open.size(), 1);
        phone.time.pass(1ms);
        QVERIFY(phone.rooms.open.isEmpty());
    }

    void anIncomingCallRingsOnceAndIsTaken()
    {
        Phone phone;
        QSignalSpy rings(&phone.call, &CallProvider::ringing);
        bool isMusicPaused = false;
        phone.audioFocus.take(*this, [&] { isMusicPaused = true; });
        const qint64 id = phone.ring("audio");
        phone.call.handleIncomingCallFromPush(pushOf(id));
        QCOMPARE(rings.size(), 1);
        QCOMPARE(phone.sounds.repeating, QStringList{"ringtone"});
        QVERIFY(isMusicPaused && phone.rooms.open.isEmpty());

        phone.call.acceptCall();
        phone.call.acceptCall();
        QCOMPARE(phone.told(), QStringList{"accept"});
        phone.pass(10s);                                    // neither the echo of it nor an empty room ends the call
        QCOMPARE(phone.call.state(), active);
        QVERIFY(phone.sounds.repeating.isEmpty() && phone.room().isMicrophoneOn && phone.openCameras() == 0);
    }

    void theServiceEndsACall_data()
    {
        QTest::addColumn<bool>("isIncoming");
        QTest::addColumn<QString>("deed");
        QTest::addColumn<bool>("hasSocket");
        QTest::addColumn<int>("gone");
        QTest::newRow("declined") << false << "decline" << true << 500;
        QTest::newRow("declined, by the poll") << false << "decline" << false << 3500;
        QTest::newRow("cancelled") << true << "cancel" << true << 500;
        QTest::newRow("taken on another device") << true << "accept" << true << 1;
        QTest::newRow("taken there, by the poll") << true << "accept" << false << 3001;
    }
    void theServiceEndsACall()
    {
        QFETCH(bool, isIncoming);
        QFETCH(QString, deed);
        QFETCH(bool, hasSocket);
        QFETCH(int, gone);
        Phone phone(hasSocket);
        const qint64 id = isIncoming ? phone.ring() : phone.place();
        if (isIncoming)
            phone.call.handleIncomingCallFromPush(pushOf(id));
        phone.say(deed == "accept" ? phone.anna : phone.boris, id, deed);
        phone.time.pass(milliseconds(gone - 1));
        QCOMPARE(phone.call.state(), ended);
        QVERIFY(phone.isSilentAndDark());
        phone.time.pass(1ms);
        QCOMPARE(phone.call.state(), idle);
        QCOMPARE(phone.told(), QStringList());
    }

    void nobodyAnswers()
    {
        Phone phone(false);
        phone.service.on("GET", "/calls/*").answer(200, "[]");
        phone.service.on("POST", "/calls/*/cancel").answer(409);
        phone.service.on("POST", "/calls/*/end").answer(409);
        phone.place("audio");
        phone.pass(59s);
        QCOMPARE(phone.call.state(), outgoingRinging);
        QCOMPARE(phone.service.requests("GET", "/calls/*").size(), 19);
        phone.pass(1s);
        QCOMPARE(phone.call.state(), idle);
        QCOMPARE(phone.told(), (QStringList{"cancel", "end", "decline"}));
    }

    void aSecondCallComes()
    {
        Phone phone;
        phone.ring("video", phone.clara);
        const qint64 second = phone.ring();                 // in place of one that rings
        QCOMPARE(phone.call.activeCallId(), second);
        phone.say(phone.boris, second, "cancel");
        const qint64 third = phone.ring();                  // and of one that is over
        phone.pass(1s);
        QCOMPARE(phone.call.state(), incomingRinging);
        QCOMPARE(phone.sounds.repeating, QStringList{"ringtone"});

        phone.call.acceptCall();
        phone.time.settle();
        phone.ring("video", phone.clara);                   // busy
        QCOMPARE(phone.told(), (QStringList{"accept", "decline"}));
        QCOMPARE(phone.call.activeCallId(), third);
        QCOMPARE(phone.call.state(), active);
    }

    void ofOnePersonsCallsTwoAMinuteRing()
    {
        Phone phone;
        QSignalSpy told(&phone.call.quietCalls(), &QuietCalls::told), over(&phone.call.quietCalls(), &QuietCalls::over);
        for (int count = 0; count < 2; ++count) {
            const qint64 id = phone.ring();
            QCOMPARE(phone.call.activeCallId(), id);
            phone.say(phone.boris, id, "cancel");
        }
        const qint64 wanted = phone.ring();
        QCOMPARE(told.size(), 1);
        QCOMPARE(phone.call.state(), ended);                // of the one before
        QVERIFY(phone.call.ringAloud());
        phone.pass(1s);
        QCOMPARE(phone.call.activeCallId(), wanted);
        QCOMPARE(phone.sounds.repeating, QStringList{"ringtone"});
        phone.call.declineCall();

        for (int count = 0; count < 5; ++count) {
            phone.say(phone.boris, phone.ring(), "cancel");
            phone.pass(2s);
        }
        QCOMPARE(phone.call.state(), idle);
        QVERIFY(phone.isSilentAndDark());
        QCOMPARE(told.size(), 2);
        QCOMPARE(over.size(), 1);
        phone.pass(1s);
        QCOMPARE(over.size(), 2);
        QVERIFY(!phone.call.ringAloud());

        phone.pass(47s);
        phone.say(phone.boris, phone.ring(), "cancel");
        QCOMPARE(phone.call.state(), idle);
        phone.pass(1s);                                     // a minute after the first one
        const qint64 next = phone.ring();
        QCOMPARE(phone.call.activeCallId(), next);
        QCOMPARE(phone.call.state(), incomingRinging);
    }

    // On a bad line one calls each other again and again.
    void whoseCallsAreTakenRingsEachTime()
    {
        Phone phone;
        for (int count = 0; count < 4; ++count) {
            const qint64 id = phone.ring();
            QCOMPARE(phone.call.state(), incomingRinging);
            phone.call.acceptCall();
            phone.time.settle();
            phone.say(phone.boris, id, "end");
            phone.pass(5s);
        }
    }

    void anyAnswerLetsThemRingAgain_data()
    {
        QTest::addColumn<int>("unanswered");                // before the one that is answered
        QTest::addColumn<QString>("who");
        QTest::newRow("here, from the notice") << 2 << "here";
        QTest::newRow("on another device") << 1 << "elsewhere";
        QTest::newRow("there, while it is quiet here") << 2 << "elsewhere";
        QTest::newRow("theirs, when they are called back") << 2 << "they";
    }
    void anyAnswerLetsThemRingAgain()
    {
        QFETCH(int, unanswered);
        QFETCH(QString, who);
        Phone phone;
        for (int count = 0; count < unanswered; ++count)
            phone.say(phone.boris, phone.ring(), "cancel");
        phone.pass(1s);
        const qint64 id = who == "they" ? phone.place() : phone.ring();
        if (who == "here") {
            QVERIFY(phone.call.ringAloud());
            phone.call.acceptCall();
            phone.time.settle();
        } else {
            phone.say(who == "they" ? phone.boris : phone.anna, id, "accept");
        }
        phone.say(phone.boris, id, "end");
        const qint64 next = phone.ring();
        QCOMPARE(phone.call.activeCallId(), next);
        QCOMPARE(phone.call.state(), incomingRinging);
    }

    void theNoticeLeadsToWhoeverStillCalls()
    {
        Phone phone;
        QStringList told;
        QObject::connect(&phone.call.quietCalls(), &QuietCalls::told, [&told](const Call &call) { told << call.caller.name; });
        qint64 boris = 0, clara = 0;
        for (int count = 0; count < 3; ++count) {
            boris = phone.ring("audio", phone.boris);
            clara = phone.ring("audio", phone.clara);
        }
        phone.say(phone.clara, clara, "cancel");
        QCOMPARE(told, (QStringList{"Борис", "Клара", "Борис"}));
        QVERIFY(phone.call.ringAloud());
        QCOMPARE(phone.call.activeCallId(), boris);
    }

    void whoTakesACallIsBusyForAQuietOne()
    {
        Phone phone;
        for (int count = 0; count < 3; ++count)
            phone.ring();
        phone.ring("audio", phone.clara);
        phone.call.acceptCall();
        QCOMPARE(phone.told(), (QStringList{"decline", "accept"}));
        QVERIFY(!phone.call.ringAloud());
        QCOMPARE(phone.call.state(), active);
    }

    void aLateAnswerLeavesTheNextCallAlone_data()
    {
        QTest::addColumn<QString>("path");
        QTest::addColumn<bool>("isRefused");
        QTest::addColumn<QStringList>("told");
        QTest::newRow("placed") << "/calls" << false << QStringList{"end"};
        QTest::newRow("not placed") << "/calls" << true << QStringList();
        QTest::newRow("accepted") << "/calls/*/accept" << false << QStringList{"accept", "end"};
        QTest::newRow("not accepted") << "/calls/*/accept" << true << QStringList{"accept"};
    }
    void aLateAnswerLeavesTheNextCallAlone()
    {
        QFETCH(QString, path);
        QFETCH(bool, isRefused);
        Phone phone;
        auto &slow = phone.service.on("POST", path).once().hold();
        if (isRefused)
            slow.answer(403, QJsonObject{{"message", "calls_blocked"}});
        if (path == "/calls") {
            phone.place();
            phone.call.endCall();
        } else {
            const qint64 id = phone.ring();
            phone.call.acceptCall();
            phone.time.settle();
            phone.say(phone.boris, id, "end");
        }
        const qint64 next = phone.ring();
        slow.release();
        phone.pass(1s);
        QTEST(phone.told(), "told");
        QCOMPARE(phone.call.activeCallId(), next);
        QCOMPARE(phone.call.state(), incomingRinging);
        QVERIFY(phone.rooms.open.isEmpty() && phone.troubles.isEmpty());
    }

    void aJoinFailsOrComesTooLate()
    {
        Phone phone;
        phone.rooms.isSlow = true;
        phone.place();
        phone.room().refuse();
        QCOMPARE(phone.call.state(), ended);
        QVERIFY(phone.rooms.open.isEmpty() && phone.isSilentAndDark());
        phone.pass(500ms);
        QCOMPARE(phone.told(), QStringList{"cancel"});
        QCOMPARE(phone.troubles, QList<Trouble>{Trouble::notConnected});

        phone.place();
        phone.call.endCall();
        QVERIFY(phone.rooms.open.isEmpty());
        QCOMPARE(phone.told(), (QStringList{"cancel", "cancel"}));
    }

    void aCallThatIsTakenBeforeItsSoundIsThereConnectsFirst()
    {
        Phone phone;
        phone.rooms.isSlow = true;
        phone.say(phone.boris, phone.place(), "accept");
        phone.pass(5s);
        QCOMPARE(phone.call.state(), connecting);
        QCOMPARE(phone.rooms.open.size(), 1);
        phone.room().admit();
        phone.pass(1s);
        QCOMPARE(phone.call.state(), active);
        QCOMPARE(phone.call.callDuration(), 1s);
        phone.call.endCall();
        phone.say(phone.boris, phone.place(), "accept");
        phone.room().refuse();
        QCOMPARE(phone.told(), (QStringList{"end", "end"}));
    }

    void aRefusedAcceptanceEndsWhatStillRings()
    {
        Phone phone(false);
        const auto accept = [&phone](qint64 id) {
            phone.call.handleIncomingCallFromPush(pushOf(id));
            phone.call.acceptCall();
            return phone.told();
        };
        phone.service.on("POST", "/calls/*/accept").once().answer(500);
        QCOMPARE(accept(phone.ring()), (QStringList{"accept", "decline"}));
        QCOMPARE(phone.troubles, QList<Trouble>{Trouble::notAccepted});

        for (const int status : {409, 502}) {
            const qint64 takenElsewhere = phone.ring();
            phone.say(phone.anna, takenElsewhere, "accept");
            phone.service.on("POST", "/calls/*/accept").once().answer(status);
            QCOMPARE(accept(takenElsewhere).last(), "accept");                  // it goes on there
            QCOMPARE(phone.troubles.size(), status == 409 ? 1 : 2);
        }
        phone.service.on("POST", "/calls/*/accept").once().answer(502).afterActing();
        QCOMPARE(accept(phone.ring()).last(), "end");
        QCOMPARE(phone.troubles.size(), 3);
    }

    void anAcceptanceWithoutAnAnswerIsTakenBack_data()
    {
        QTest::addColumn<int>("status");
        QTest::newRow("the service tells that it was taken") << 200;
        QTest::newRow("nor can the call be read") << 503;
    }
    void anAcceptanceWithoutAnAnswerIsTakenBack()
    {
        QFETCH(int, status);
        Phone phone;
        if (status != 200)
            phone.service.on("GET", "/calls/*").answer(status);
        phone.ring("audio");
        phone.service.on("POST", "/calls/*/accept").once().answer(200, "{}").afterActing();
        phone.call.acceptCall();
        QCOMPARE(phone.told().last(), "end");
        QCOMPARE(phone.call.state(), idle);
    }

    void whoVanishesHasTwoSeconds()
    {
        Phone phone;
        phone.talk("audio");
        phone.room().setOther({});                          // their new connection
        phone.pass(1750ms);
        phone.room().setOther(MediaRoom::Participant());
        phone.pass(1s);
        phone.room().setOther({});                          // our own
        phone.room().setConnection(Connection::reconnecting);
        phone.pass(20s);
        phone.room().setConnection(Connection::connected);
        phone.time.pass(1999ms);
        QCOMPARE(phone.call.state(), active);
        phone.time.pass(1ms);
        QCOMPARE(phone.call.state(), idle);

        phone.place("audio");                               // a line that is lost before anybody was there
        phone.room().setConnection(Connection::disconnected);
        QCOMPARE(phone.told(), (QStringList{"end", "cancel"}));
    }

    void theUserIsToldWhatIsMissing()
    {
        Phone phone;
        for (const auto lack : {MediaRooms::Client, MediaRooms::Confinement}) {
            phone.rooms.missing = lack;
            QCOMPARE(phone.place(), 0);
        }
        QVERIFY(phone.service.requests("POST", "/calls").isEmpty());
        phone.rooms.missing = MediaRooms::Nothing;

        phone.service.on("POST", "/calls").once().answer(403, QJsonObject{{"message", "calls_blocked"}});
        QCOMPARE(phone.place(), 0);
        phone.service.on("POST", "/calls").once().dropConnection();
        QCOMPARE(phone.place(), 0);

        phone.cameras.failures = {"open"};
        phone.sounds.isBroken = true;
        phone.place();
        QCOMPARE(phone.troubles, (QList{Trouble::notInstalled, Trouble::notConfined, Trouble::callsBlocked, Trouble::notPlaced, Trouble::noCamera}));
        QCOMPARE(phone.call.state(), outgoingRinging);
        QVERIFY(!phone.call.media().cameraEnabled() && !phone.room().isCameraOn && !phone.call.ringbackPlaying());
    }

    void aCameraThatIsPulledOutIsOff()
    {
        Phone phone;
        phone.talk();
        QVERIFY(phone.call.media().hasOwnPicture());
        emit phone.cameras.latest->lost();
        phone.time.settle();
        QCOMPARE(phone.openCameras(), 0);
        QCOMPARE(phone.troubles, QList<Trouble>{Trouble::noCamera});
        QVERIFY(!phone.call.media().hasOwnPicture() && !phone.call.media().cameraEnabled() && !phone.room().isCameraOn);
        QCOMPARE(phone.call.state(), active);
        phone.call.toggleCamera();                          // there may be another
        QVERIFY(phone.call.media().hasOwnPicture());
    }

    void whoQuitsWaitsForACallThatIsBeingMade()
    {
        Phone phone;
        phone.call.initiateCall(phone.boris, "audio");
        resultOf(phone.call.leaveCall());
        QCOMPARE(phone.service.requests("POST", "/calls/*/end").size(), 1);
    }

    // Whatever comes in whichever order: nothing sounds, records or films beside the call, none comes back to life, and
    // its end leaves nothing behind.
    void aThousandRandomCalls()
    {
        Phone phone(false);
        CallProvider &call = phone.call;
        phone.rooms.isSlow = true;
        standin::Rule &answers = phone.service.on("POST", "/calls/**").hold();
        standin::Rule &placings = phone.service.on("POST", "/calls").hold();
        standin::Rule &polls = phone.service.on("GET", "/calls/*").hold();
        std::mt19937 chance;
        qint64 earlier = 1;
        const auto oneOf = [&](const auto &all) { return all[chance() % all.size()]; };
        const auto inRoom = [&](const std::function<void(ScriptedRoom &)> &what) {
            if (!phone.rooms.open.isEmpty())
                what(*oneOf(phone.rooms.open));
        };
        const auto releaseAll = [&] {
            for (standin::Rule *rule : {&placings, &answers, &polls})
                rule->release();
        };
        const QStringList types{"audio", "video"};
        const QStringList statuses{"accepted", "accepted", "ringing", "ended", "cancelled", "missed", "declined", "accepted_elsewhere"};
        struct Event
        {
            QByteArray name;
            int weight;
            std::function<void()> happen;
        };
        const QList<Event> kinds{
            {"place", 3, [&] { call.initiateCall(phone.boris, oneOf(types)); }},
            {"ring", 2, [&] { const QString type = oneOf(types); call.handleIncomingCallFromPush(pushOf(phone.ring(type), type)); }},
            {"ring again", 1, [&] { call.handleIncomingCallFromPush(pushOf(earlier)); }},
            {"ring aloud", 2, [&] { call.ringAloud(); }},
            {"accept", 4, [&] { call.acceptCall(); }},
            {"decline", 1, [&] { call.declineCall(); }},
            {"hang up", 1, [&] { call.endCall(); }},
            {"close", 1, [&] { chance() % 2 ? void(call.leaveCall()) : call.forgetAccount(); }},
            {"switch", 2, [&] { chance() % 2 ? call.toggleMic() : call.toggleCamera(); }},
            {"status", 2, [&] { call.handleCallStatusFromPush(call.activeCallId().value_or(1), oneOf(statuses)); }},
            {"old status", 1, [&] { call.handleCallStatusFromPush(earlier, oneOf(statuses)); }},
            {"answers", 7, releaseAll},
            {"newest answer", 1, [&] { oneOf(QList{&placings, &answers, &polls})->releaseNewest(); }},
            {"refusal", 1, [&] { phone.service.on("POST", chance() % 2 ? "/calls" : "/calls/**").once().answer(503); }},
            {"admitted", 5, [&] { inRoom(&ScriptedRoom::admit); }},
            {"token refused", 1, [&] { inRoom(&ScriptedRoom::refuse); }},
            {"comes", 3, [&] { inRoom([](ScriptedRoom &room) { room.setOther(MediaRoom::Participant()); }); }},
            {"goes", 1, [&] { inRoom([](ScriptedRoom &room) { room.setOther({}); }); }},
            {"line", 1, [&] { inRoom([&](ScriptedRoom &room) { room.setConnection(oneOf(QList{Connection::reconnecting, Connection::disconnected})); }); }},
            {"time", 3, [&] { phone.time.clock.advance(oneOf(QList<milliseconds>{100ms, 500ms, 700ms, 2s, 3s, 3s, 61s})); }},
        };
        QList<const Event *> events;
        for (const Event &kind : kinds)
            events.insert(events.size(), kind.weight, &kind);

        QMap<CallState, int> endedIn;
        for (int seed = 0; seed < 1000; ++seed) {
            chance.seed(seed);
            QByteArray story = "seed " + QByteArray::number(seed);
            for (int steps = 2 + chance() % 18; steps > 0; --steps) {
                const Event &event = *oneOf(events);
                story += ", " + event.name;
                const bool wasOver = call.state() == idle || call.state() == ended;
                const std::optional<qint64> before = call.activeCallId();
                event.happen();
                phone.time.settle();
                if (before && before != call.activeCallId())
                    earlier = *before;

                const bool isOver = call.state() == idle || call.state() == ended;
                QVERIFY2(isOver || !wasOver || event.name == "place" || event.name.startsWith("ring"), story);
                QVERIFY2(!isOver || phone.isSilentAndDark(), story);
                QVERIFY2((call.state() == idle) == (!call.currentCall() && !call.peerUserId()), story);
                QVERIFY2(phone.sounds.repeating.contains("ringtone") == (call.state() == incomingRinging), story);
                QVERIFY2(!phone.sounds.repeating.contains("ringback") || call.state() == outgoingRinging, story);
                QVERIFY2(phone.sendingRooms() <= (call.awaitsAcceptance() ? 0 : 1), story);
                QVERIFY2(phone.openCameras() == (call.media().hasRoom() && call.media().cameraEnabled() ? 1 : 0), story);
            }
            ++endedIn[call.state()];
            call.endCall();
            do {
                releaseAll();
                phone.time.settle();
            } while (placings.waiting() + answers.waiting() + polls.waiting() > 0);
            QVERIFY2(call.state() == idle && phone.isSilentAndDark(), story);
            phone.time.clock.advance(700ms);
            QVERIFY2(phone.rooms.open.isEmpty(), story);
            phone.cameras.done.clear();
            phone.service.forgetRequests();
        }
        QCOMPARE(endedIn.size(), 6);                        // chance has led to every state
    }
};

QTEST_MAIN(CallProviderTest)
#include "call_provider_test.moc"
