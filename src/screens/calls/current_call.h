#pragma once

#include "call_peer.h"
#include "providers/calls/call_provider.h"
#include "widgets/engine/engine_object.h"

class SessionProviders;

// The call that runs, as its screens show it. Any page places one with `CurrentCall.start(userId, "audio")`.
class CurrentCall : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(bool isThere READ isThere NOTIFY changed)
    Q_PROPERTY(bool isIncoming READ isIncoming NOTIFY changed)
    Q_PROPERTY(bool hasCallScreen READ hasCallScreen NOTIFY changed)        // it was placed here, or accepted
    Q_PROPERTY(bool isActive READ isActive NOTIFY changed)
    Q_PROPERTY(bool isEnded READ isEnded NOTIFY changed)
    Q_PROPERTY(bool isVideo READ isVideo NOTIFY changed)
    Q_PROPERTY(bool ringsThere READ ringsThere NOTIFY changed)
    Q_PROPERTY(QString peerName READ peerName NOTIFY changed)
    Q_PROPERTY(QString peerAvatarUrl READ peerAvatarUrl NOTIFY changed)
    Q_PROPERTY(QString label READ label NOTIFY changed)                     // the state, or the duration
    Q_PROPERTY(bool micEnabled READ micEnabled NOTIFY changed)
    Q_PROPERTY(bool cameraEnabled READ cameraEnabled NOTIFY changed)
    Q_PROPERTY(bool hasOwnVideo READ hasOwnVideo NOTIFY changed)
    Q_PROPERTY(bool hasPeerVideo READ hasPeerVideo NOTIFY changed)
    Q_PROPERTY(bool isPeerSpeaking READ isPeerSpeaking NOTIFY changed)
    Q_PROPERTY(bool hintsCameraOff READ hintsCameraOff NOTIFY changed)      // two of these three at most
    Q_PROPERTY(bool hintsMicrophoneOff READ hintsMicrophoneOff NOTIFY changed)
    Q_PROPERTY(bool hintsWeakConnection READ hintsWeakConnection NOTIFY changed)

public:
    explicit CurrentCall(QQmlEngine &engine);
    static CurrentCall *create(QQmlEngine *engine, QJSEngine *) { return new CurrentCall(*engine); }

    Q_INVOKABLE void start(qint64 userId, const QString &type);             // "audio" or "video"
    Q_INVOKABLE void accept();
    Q_INVOKABLE void decline();
    Q_INVOKABLE void end();
    Q_INVOKABLE void toggleMic() { m_call.toggleMic(); }
    Q_INVOKABLE void toggleCamera() { m_call.toggleCamera(); }
    Q_INVOKABLE void showOwnIn(QVideoSink *view) { m_call.media().showOwnIn(view); }
    Q_INVOKABLE void showPeerIn(QVideoSink *view, QSize pixels) { m_call.media().showOtherIn(view, pixels); }

    bool isThere() const { return m_call.state() != CallState::idle; }
    bool isIncoming() const { return isThere() && !m_call.peerUserId(); }
    bool hasCallScreen() const { return isThere() && !m_call.awaitsAcceptance(); }
    bool isActive() const { return m_call.state() == CallState::active; }
    bool isEnded() const { return m_call.state() == CallState::ended; }
    bool isVideo() const { return m_call.isVideoCall(); }
    bool ringsThere() const { return m_call.state() == CallState::outgoingRinging && m_call.ringbackPlaying(); }
    QString peerName() const { return m_peer.name; }
    QString peerAvatarUrl() const { return m_peer.avatarUrl; }
    QString label() const;
    bool micEnabled() const { return m_call.media().micEnabled() && !m_call.media().roomState().lacksMicrophone; }
    bool cameraEnabled() const { return m_call.media().cameraEnabled(); }
    bool hasOwnVideo() const { return isActive() && isVideo() && m_call.media().hasOwnPicture(); }
    bool hasPeerVideo() const { return isVideo() && m_other && m_other->hasPicture; }
    bool isPeerSpeaking() const { return m_other && m_other->isSpeaking; }
    bool hintsCameraOff() const { return isVideo() && m_other && !m_other->hasPicture; }
    bool hintsMicrophoneOff() const { return m_other && m_other->isMuted; }
    bool hintsWeakConnection() const { return m_isConnectionWeak && !(hintsCameraOff() && hintsMicrophoneOff()); }

signals:
    void changed();

private:
    void refresh();
    CallPeer findPeer() const;
    void tell(CallProvider::Trouble trouble, const QString &why);

    QQmlEngine &m_engine;
    SessionProviders &m_providers;
    CallProvider &m_call;
    CallPeer m_peer;
    std::optional<MediaRoom::Participant> m_other;          // while the call is active
    bool m_isConnectionWeak = false;
};
