#pragma once

#include "providers/chat/list/chat_table.h"
#include "providers/voice/voice_recorder.h"

#include <QQmlEngine>

class AppToast;
class SessionProviders;
class Texts;

struct VoiceRecorderInQml
{
    Q_GADGET
    QML_FOREIGN(VoiceRecorder)
    QML_NAMED_ELEMENT(VoiceRecorder)
    QML_UNCREATABLE("belongs to a chat")
};

// The microphone of an open chat's composer: held, it records a voice message, if the other side takes any.
class VoiceMessages : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to an open chat")
    Q_PROPERTY(bool isAllowed READ isAllowed NOTIFY changed)
    Q_PROPERTY(VoiceRecorder *recorder READ recorder CONSTANT)

public:
    // `opened` is the chat as it was when the user opened it.
    VoiceMessages(SessionProviders &providers, AppToast &toast, const Texts &texts, const ChatPtr &opened, QObject *parent = nullptr);

    bool isAllowed() const;
    VoiceRecorder *recorder() const { return m_recorder.get(); }
    void close();                           // the chat is left; what was recorded stays there

    Q_INVOKABLE void showHint();            // the button was only pressed
    Q_INVOKABLE void beginHold();
    Q_INVOKABLE void followHold(const QPointF &offset) { m_recorder->follow(offset); }
    Q_INVOKABLE void endHold() { m_recorder->release(); }

signals:
    void changed();
    void beginning();                       // the recorder is about to open
    void recorded(const QString &path);     // it is to be sent

private:
    void refuse();

    SessionProviders &m_providers;
    AppToast &m_toast;
    const ChatPtr m_opened;
    const std::shared_ptr<VoiceRecorder> m_recorder;
};
