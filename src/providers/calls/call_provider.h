#pragma once

#include "call_farewells.h"
#include "call_media.h"
#include "call_ringer.h"
#include "quiet_calls.h"
#include "services/account/account_part.h"
#include "utils/deferred.h"

class AudioFocus;
class WebSocketService;
struct PushMessage;

enum class CallState { idle, outgoingRinging, incomingRinging, connecting, active, ended };

// Runs one-to-one calls, one at a time. The call screens follow from its state: nobody opens or closes them.
class CallProvider : public QObject, public AccountPart
{
    Q_OBJECT

public:
    struct Ports
    {
        ApiService &api;
        WebSocketService &socket;
        MediaRooms &rooms;
        Cameras &cameras;
        SoundPlayer &sounds;
        AudioFocus &audioFocus;
    };
    enum class Trouble { callsBlocked, notInstalled, notConfined, notPlaced, notAccepted, notConnected, noCamera, noMicrophone };

    explicit CallProvider(const Ports &ports);
    ~CallProvider() override;

    CallState state() const { return m_state; }
    const std::optional<Call> &currentCall() const { return m_now.call; }
    std::optional<qint64> activeCallId() const { return m_now.call ? std::optional(m_now.call->id) : std::nullopt; }
    std::optional<qint64> peerUserId() const { return m_now.peerUserId; }       // who is being called
    bool isVideoCall() const { return (m_now.call ? m_now.call->type : m_now.callType) == u"video"; }
    bool awaitsAcceptance() const { return m_now.awaitsAcceptance; }            // it came in, and the service hasn't let us in
    bool ringbackPlaying() const { return m_ringer.isRingbackPlaying(); }
    std::chrono::seconds callDuration() const { return m_now.duration; }
    CallMedia &media() { return m_media; }
    const QuietCalls &quietCalls() const { return m_quietCalls; }
    bool ringAloud();                                       // the latest quiet one, as the user wishes; false: it is over

    // `type` is "audio" or "video". Answers whether the service has made the call; false at once while another one runs.
    QCoro::Task<bool> initiateCall(qint64 calleeId, QString type);
    // Here these take effect at once; their tasks end when the service has answered.
    QCoro::Task<> acceptCall();
    QCoro::Task<> declineCall();
    QCoro::Task<> endCall();
    QCoro::Task<> leaveCall();                              // whichever of the two fits: the window or the program goes
    void toggleMic();
    void toggleCamera() { m_media.toggleCamera(); }

    void handleIncomingCallFromPush(const PushMessage &push);
    void handleCallStatusFromPush(qint64 callId, const QString &status);

    AccountHold accountHold() const override;
    void forgetAccount() override;

signals:
    void changed();
    void ringing();                                         // a call has come in by itself
    void troubled(CallProvider::Trouble trouble, const QString &why = {});  // the user is to be told

private:
    struct Current                                          // what is known of the call; all of it goes with it
    {
        std::optional<Call> call;
        std::optional<qint64> peerUserId;
        QString callType;
        QString token;
        QString serverUrl;
        std::chrono::seconds duration{0};
        bool awaitsAcceptance = false;
        bool acceptedHere = false;
        bool hadRemote = false;
        bool lacksMicrophone = false;
    };

    QCoro::Task<bool> placeCall(qint64 calleeId, QString type);
    void handleIncomingCall(const Call &call);
    void ring(const Call &call);
    void declineQuietCalls();
    void handleCallStatus(qint64 callId, const QString &status);
    void begin(CallState state, Current call);
    void take(const CallInitiateResult &answer);
    bool checkMedia();

    void watchRinging();
    QCoro::Task<> pollStatus();
    QCoro::Task<> connectToRoom();
    void giveUpRoom();
    void onRoomEvent();
    void becomeActive();

    void showEnded(milliseconds time);
    void stopEverything();
    void cleanup();
    bool isRinging() const { return m_state == CallState::outgoingRinging || m_state == CallState::incomingRinging; }

    AudioFocus &m_audioFocus;
    CallService m_service;
    CallFarewells m_farewells{m_service};
    CallRinger m_ringer;
    CallMedia m_media;
    QuietCalls m_quietCalls;

    CallState m_state = CallState::idle;
    Current m_now;
    Deferred<bool> m_placing;                               // the last call that was placed has its answer
    Timer m_durationTimer;
    Timer m_ringingTimer;
    Timer m_pollTimer;
    Timer m_absenceTimer;
    Timer m_cleanupTimer;
    Turns m_calls;                                          // moves on when a call is over, in whichever way
    Turns m_account;
};
