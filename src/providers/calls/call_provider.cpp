#include "call_provider.h"

#include "platform/push_port.h"
#include "providers/media/audio_focus.h"
#include "services/calls/call_events.h"
#include "services/calls/call_log.h"
#include "services/transport/api_exception.h"
#include "services/transport/failure_words.h"
#include "services/transport/refusal.h"
#include "services/transport/web_socket_service.h"
#include "utils/background.h"
#include "utils/waiting.h"

using namespace std::chrono_literals;
using namespace Qt::Literals::StringLiterals;

namespace {

constexpr milliseconds ringingLimit = 60s;
constexpr milliseconds pollInterval = 3s;
constexpr milliseconds endedShown = 500ms;
constexpr milliseconds longestAbsence = 2s;                 // who connects anew is gone from the room for a moment

QString nameOf(CallState state)
{
    static constexpr const char *names[] = {"idle", "outgoingRinging", "incomingRinging", "connecting", "active", "ended"};
    return u"CallState."_s + QLatin1String(names[int(state)]);
}

QString textOf(bool isSo) { return isSo ? u"true"_s : u"false"_s; }
QString textOf(std::optional<qint64> id) { return id ? QString::number(*id) : u"null"_s; }

void print(const QString &text)
{
    qInfo().noquote() << u"CallProvider: "_s + text;
}

bool isFinal(const QString &status)
{
    static const QStringList all{u"ended"_s, u"cancelled"_s, u"missed"_s, u"declined"_s, u"accepted_elsewhere"_s};
    return all.contains(status);
}

bool saysCallsBlocked(const std::exception &error)
{
    const auto *refusal = dynamic_cast<const ApiException *>(&error);
    return refusal && refusal->status == 403 && refusal->message.contains("calls_blocked"_L1);
}

void printFailure(const QString &step, const std::exception &error)
{
    printCallStep(step + u" ERROR: "_s + QString::fromUtf8(error.what()));
}

} // namespace

CallProvider::CallProvider(const Ports &ports)
    : m_audioFocus(ports.audioFocus), m_service(ports.api), m_ringer(ports.sounds), m_media(ports.rooms, ports.cameras)
{
    m_placing.resolve(false);
    connect(&m_media, &CallMedia::changed, this, &CallProvider::changed);
    connect(&m_media, &CallMedia::roomChanged, this, &CallProvider::onRoomEvent);
    connect(&m_media, &CallMedia::cameraFailed, this, [this] { emit troubled(Trouble::noCamera); });
    ports.socket.on(u"call.incoming"_s, this, [this](const SocketEvent &event) {
        if (const auto call = callOfEvent(event.data))
            handleIncomingCall(*call);
    });
    ports.socket.on(u"call.status"_s, this, [this](const SocketEvent &event) {
        if (const auto report = statusOfEvent(event.data))
            handleCallStatus(report->callId, report->status);
    });
}

CallProvider::~CallProvider()
{
    m_calls.next();                                         // a room that goes wakes whoever waits to join it
}

// What the user does

QCoro::Task<bool> CallProvider::initiateCall(qint64 calleeId, QString type)
{
    printCallStep(u"initiateCall: calleeId=%1 type=%2"_s.arg(calleeId).arg(type));
    if (m_state != CallState::idle || !checkMedia())
        co_return false;
    declineQuietCalls();
    Deferred<bool> placing;
    m_placing = placing;
    const bool isPlaced = co_await placeCall(calleeId, type);
    placing.resolve(isPlaced);
    co_return isPlaced;
}

QCoro::Task<bool> CallProvider::placeCall(qint64 calleeId, QString type)
{
    begin(CallState::outgoingRinging, {.peerUserId = calleeId, .callType = type});
    const Turn account = m_account.current();
    const Turn call = m_calls.current();
    CallInitiateResult answer;
    try {
        answer = co_await m_service.initiateCall(calleeId, type);
    } catch (const std::exception &error) {
        printFailure(u"initiateCall"_s, error);
        if (!call.isCurrent())
            co_return false;
        cleanup();
        if (saysCallsBlocked(error))
            emit troubled(Trouble::callsBlocked);
        else
            emit troubled(Trouble::notPlaced, failureWords(error));
        co_return false;
    }
    if (!call.isCurrent()) {
        printCallStep(u"initiateCall: user cancelled during API call — ending server-side"_s);
        if (account.isCurrent())
            co_await m_farewells.discard(answer.call.id);
        co_return false;
    }
    printCallStep(u"initiateCall: call created id=%1 room=%2"_s.arg(answer.call.id).arg(answer.call.roomId));
    take(answer);
    watchRinging();
    inBackground(connectToRoom());                          // the caller waits in the room while the other side rings
    co_return true;
}

QCoro::Task<> CallProvider::acceptCall()
{
    if (m_state != CallState::incomingRinging || !checkMedia())
        co_return;
    const qint64 callId = m_now.call->id;
    printCallStep(u"acceptCall: callId=%1"_s.arg(callId));
    declineQuietCalls();
    m_ringer.stop();
    m_ringingTimer.stop();
    m_state = CallState::connecting;
    m_now.acceptedHere = true;
    emit changed();

    const Turn account = m_account.current();
    const Turn call = m_calls.current();
    CallInitiateResult answer;
    std::exception_ptr failure;
    QString why;
    try {
        answer = co_await m_service.acceptCall(callId);
    } catch (const std::exception &error) {
        printFailure(u"acceptCall"_s, error);
        failure = std::current_exception();
        why = failureWords(error);
    }
    if (failure) {
        const bool isWanted = call.isCurrent();
        if (isWanted)
            cleanup();
        if (!account.isCurrent())
            co_return;
        const bool isRefused = refusalStatus(failure) && !mayBeDone(failure);
        QCoro::Task<bool> settling = m_farewells.settleFailed(callId, !isRefused);
        bool isElsewhere = false;
        if (isRefused)
            isElsewhere = co_await settling;
        else                                                // the service is ill or away: the user needn't wait for more of it
            inBackground(std::move(settling));
        if (isWanted && !isElsewhere && account.isCurrent())
            emit troubled(Trouble::notAccepted, why);
        co_return;
    }
    if (!call.isCurrent()) {
        if (account.isCurrent())
            co_await m_farewells.discard(callId);
        co_return;
    }
    take(answer);
    co_await connectToRoom();
}

QCoro::Task<> CallProvider::declineCall()
{
    if (!m_now.call)
        return done();
    const qint64 callId = m_now.call->id;
    cleanup();
    return m_farewells.decline(callId);
}

QCoro::Task<> CallProvider::endCall()
{
    if (m_state == CallState::idle)
        return done();
    const std::optional<qint64> callId = activeCallId();
    logCallStep(u"endCall #%1 wasRinging=%2"_s.arg(textOf(callId), textOf(isRinging())));
    QCoro::Task<> told = callId ? m_farewells.hangUp(*callId, isRinging()) : done();
    cleanup();
    return told;
}

QCoro::Task<> CallProvider::leaveCall()
{
    const Deferred<bool> placing = m_placing;               // a call that is still being made is ended when its answer comes
    QCoro::Task<> told = m_state == CallState::incomingRinging ? declineCall() : endCall();
    co_await told;
    co_await placing;
}

void CallProvider::toggleMic()
{
    if (m_now.lacksMicrophone)
        emit troubled(Trouble::noMicrophone);
    else
        m_media.toggleMic();
}

bool CallProvider::checkMedia()
{
    const MediaRooms::Lack lack = m_media.lack();
    if (lack != MediaRooms::Nothing)
        emit troubled(lack == MediaRooms::Client ? Trouble::notInstalled : Trouble::notConfined);
    return lack == MediaRooms::Nothing;
}

// What the service says

void CallProvider::handleIncomingCallFromPush(const PushMessage &push)
{
    if (const auto call = callOfPush(push))
        handleIncomingCall(*call);
    else
        printCallStep(u"handleIncomingCallFromPush: no call_id in push data"_s);
}

void CallProvider::handleCallStatusFromPush(qint64 callId, const QString &status)
{
    printCallStep(u"handleCallStatusFromPush: callId=%1 status=%2 activeCall=%3"_s.arg(QString::number(callId), status, textOf(activeCallId())));
    handleCallStatus(callId, status);
}

void CallProvider::handleIncomingCall(const Call &call)
{
    print(u"_handleIncomingCall callId=%1 from=%2 type=%3 currentState=%4"_s.arg(QString::number(call.id), call.caller.name,
                                                                                 call.type, nameOf(m_state)));
    if (call.id == activeCallId())                          // the socket and a push both tell of it
        return print(u"duplicate incoming call %1 — already handling, ignoring"_s.arg(call.id));
    if (m_state == CallState::outgoingRinging || m_state == CallState::connecting || m_state == CallState::active) {
        print(isRinging() ? u"REJECTED incoming call — outgoing call in progress"_s
                          : u"REJECTED incoming call — in active call (state=%1)"_s.arg(nameOf(m_state)));
        inBackground(m_farewells.decline(call.id));
        return;
    }
    if (m_quietCalls.takes(call))
        return;
    ring(call);
    emit ringing();
}

bool CallProvider::ringAloud()
{
    const QList<Call> calls = m_quietCalls.release();
    if (!calls.isEmpty())
        ring(calls.last());
    return !calls.isEmpty();
}

// The user enters another one: as if they came only then.
void CallProvider::declineQuietCalls()
{
    const QList<Call> calls = m_quietCalls.release();
    for (const Call &call : calls)
        inBackground(m_farewells.decline(call.id));
}

void CallProvider::ring(const Call &call)
{
    if (m_state != CallState::idle)
        print(u"new call %1 while state=%2 (old call %3) — replacing"_s.arg(call.id).arg(nameOf(m_state), textOf(activeCallId())));
    begin(CallState::incomingRinging, {.call = call, .awaitsAcceptance = true});
    watchRinging();
    m_ringer.startIncomingRing();
}

void CallProvider::handleCallStatus(qint64 callId, const QString &status)
{
    print(u"_handleCallStatus callId=%1 status=%2 (activeCall=%3, state=%4)"_s.arg(QString::number(callId), status,
                                                                                   textOf(activeCallId()), nameOf(m_state)));
    const bool isAccepted = status == u"accepted", isElsewhere = status == u"accepted_elsewhere";
    if (status != u"ringing")
        m_quietCalls.end(callId, isAccepted || isElsewhere);
    if (callId != activeCallId())
        return print(u"_handleCallStatus SKIPPED — activeCall=%1 != %2"_s.arg(textOf(activeCallId())).arg(callId));
    m_ringingTimer.stop();
    m_pollTimer.stop();
    // The poll has no word of its own for another device of the user's: it says "accepted", while this one still rings.
    if (isElsewhere || (isAccepted && m_state == CallState::incomingRinging)) {
        if (m_now.acceptedHere)
            return print(u"ignoring accepted_elsewhere echo — this device accepted"_s);
        m_quietCalls.welcome(m_now.call->caller.id);
        showEnded(0ms);
    } else if (isFinal(status)) {
        showEnded(endedShown);
    } else if (isAccepted && m_state == CallState::outgoingRinging) {
        print(u"callee accepted the call"_s);
        if (m_media.hasJoined())
            return becomeActive();
        m_state = CallState::connecting;
        emit changed();
        if (!m_media.hasRoom())
            inBackground(connectToRoom());
    }
}

void CallProvider::watchRinging()
{
    m_ringingTimer.start(ringingLimit, [this] {
        print(u"ringing timeout (60s), ending call (state=%1)"_s.arg(nameOf(m_state)));
        if (isRinging())
            inBackground(endCall());
    });
    m_pollTimer.startRepeating(pollInterval, [this] {
        if (isRinging())
            inBackground(pollStatus());
        else
            m_pollTimer.stop();
    });
}

QCoro::Task<> CallProvider::pollStatus()
{
    const Turn call = m_calls.current();
    const qint64 callId = m_now.call->id;
    const QString status = co_await m_service.getCallStatus(callId);
    logCallStep(u"poll: #%1 → %2"_s.arg(callId).arg(status.isNull() ? u"null"_s : status));
    if (call.isCurrent() && !status.isNull() && status != u"ringing")
        handleCallStatus(callId, status);
}

// The media room

QCoro::Task<> CallProvider::connectToRoom()
{
    if (m_now.token.isEmpty() || m_now.serverUrl.isEmpty()) {
        printCallStep(u"_connectToRoom ABORT: token=%1 serverUrl=%2"_s.arg(textOf(!m_now.token.isEmpty()), textOf(!m_now.serverUrl.isEmpty())));
        if (!isRinging())                                   // then its time is limited
            giveUpRoom();
        co_return;
    }
    printCallStep(u"_connectToRoom START: serverUrl="_s + m_now.serverUrl);
    const Turn call = m_calls.current();
    const milliseconds start = Clock::current().elapsed();
    try {
        co_await m_media.join(m_now.serverUrl, m_now.token);
    } catch (const RoomError &error) {
        printFailure(u"_connectToRoom"_s, error);
        if (call.isCurrent())
            giveUpRoom();
        co_return;
    }
    if (!call.isCurrent())
        co_return;
    printCallStep(u"_connectToRoom OK in %1ms, state=%2, remoteParticipants=%3"_s.arg((Clock::current().elapsed() - start).count())
                      .arg(nameOf(m_state)).arg(m_media.roomState().others.size()));
    if (m_state == CallState::outgoingRinging) {
        printCallStep(u"_connectToRoom → staying in outgoingRinging (waiting for callee to accept)"_s);
        m_ringer.startRingback();
        emit changed();
    } else if (m_state == CallState::connecting) {
        printCallStep(u"_connectToRoom → active (not caller-waiting)"_s);
        becomeActive();
    }
}

void CallProvider::giveUpRoom()
{
    inBackground(m_farewells.hangUp(m_now.call->id, isRinging()));          // else it would go on for the other side
    showEnded(endedShown);
    emit troubled(Trouble::notConnected);
}

void CallProvider::onRoomEvent()
{
    const MediaRoom::State room = m_media.roomState();
    if (room.connection == MediaRoom::Connection::disconnected) {
        printCallStep(u"_onRoomEvent → END: the connection is lost for good"_s);
        inBackground(endCall());
        return;
    }
    const bool hasRemote = !room.others.isEmpty();
    m_now.hadRemote = m_now.hadRemote || hasRemote;
    if (hasRemote && (m_state == CallState::outgoingRinging || m_state == CallState::connecting)) {
        printCallStep(u"_onRoomEvent → ACTIVE: remote participant joined"_s);
        becomeActive();
    }

    if (hasRemote || !m_now.hadRemote || room.connection == MediaRoom::Connection::reconnecting) {
        m_absenceTimer.stop();
    } else if (!m_absenceTimer.isActive()) {
        m_absenceTimer.start(longestAbsence, [this] {
            printCallStep(u"_onRoomEvent → END: remote participant left"_s);
            inBackground(endCall());
        });
    }
    if (std::exchange(m_now.lacksMicrophone, room.lacksMicrophone) < room.lacksMicrophone)
        emit troubled(Trouble::noMicrophone);
    emit changed();
}

void CallProvider::becomeActive()
{
    m_ringer.stop();
    m_ringingTimer.stop();
    m_state = CallState::active;
    m_durationTimer.startRepeating(1s, [this] {
        ++m_now.duration;
        emit changed();
    });
    emit changed();
}

// Beginnings and ends

void CallProvider::begin(CallState state, Current call)
{
    stopEverything();
    m_state = state;
    m_now = std::move(call);
    m_media.reset(isVideoCall());
    m_audioFocus.take(*this, [] {});                        // what plays or records pauses; a call gives way to nothing
    emit changed();
}

void CallProvider::take(const CallInitiateResult &answer)
{
    m_now.call = answer.call;
    m_now.token = answer.token;
    m_now.serverUrl = answer.serverUrl;
    m_now.awaitsAcceptance = false;
    emit changed();
}

void CallProvider::showEnded(milliseconds time)
{
    if (m_state == CallState::ended)
        return;
    stopEverything();
    m_state = CallState::ended;
    m_cleanupTimer.start(time, [this] { cleanup(); });
    emit changed();
}

void CallProvider::stopEverything()
{
    if (m_state == CallState::connecting || m_state == CallState::active)       // it was answered, here or by the other side
        m_quietCalls.welcome(m_now.peerUserId ? *m_now.peerUserId : m_now.call->caller.id);
    m_calls.next();
    for (Timer *timer : {&m_durationTimer, &m_ringingTimer, &m_pollTimer, &m_absenceTimer, &m_cleanupTimer})
        timer->stop();
    m_ringer.stop();
    m_media.leave();
}

void CallProvider::cleanup()
{
    stopEverything();
    m_state = CallState::idle;
    m_now = {};
    m_media.reset(true);
    emit changed();
}

AccountHold CallProvider::accountHold() const
{
    return m_state == CallState::idle || m_state == CallState::ended ? AccountHold::none : AccountHold::inCall;
}

void CallProvider::forgetAccount()
{
    if (m_state == CallState::ended)
        cleanup();
    inBackground(leaveCall());
    m_quietCalls.forgetAccount();
    m_account.next();
    m_farewells.forgetAccount();
}
