#pragma once

#include "providers/chat/list/chat_table.h"
#include "voice_recorder.h"

class AppToast;
class FileSending;
class SessionProviders;
class Texts;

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
    VoiceMessages(SessionProviders &providers, AppToast &toast, const Texts &texts, FileSending &files, const ChatPtr &opened,
                  QObject *parent = nullptr);

    bool isAllowed() const;
    VoiceRecorder *recorder() { return &m_recorder; }

    Q_INVOKABLE void showHint();            // the button was only pressed
    Q_INVOKABLE void beginHold();
    Q_INVOKABLE void followHold(const QPointF &offset) { m_recorder.follow(offset); }
    Q_INVOKABLE void endHold() { m_recorder.release(); }

signals:
    void changed();
    void beginning();                       // the recorder is about to open

private:
    void refuse();

    SessionProviders &m_providers;
    AppToast &m_toast;
    const ChatPtr m_opened;
    VoiceRecorder m_recorder;
};
