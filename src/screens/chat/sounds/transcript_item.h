#pragma once

#include "models/transcript.h"
#include "sound_file.h"
#include "utils/timer.h"

#include <QQuickItem>

class SessionProviders;

// What is said in a voice message, below it; or the way to learn it.
class TranscriptItem : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(SoundFile sound MEMBER m_sound WRITE setSound NOTIFY soundChanged)
    Q_PROPERTY(Kind kind READ kind NOTIFY changed)
    Q_PROPERTY(QString text READ text NOTIFY changed)
    Q_PROPERTY(bool isStreaming READ isStreaming NOTIFY changed)            // more of the text will come
    Q_PROPERTY(bool isLong READ isLong NOTIFY changed)
    Q_PROPERTY(double progress READ progress NOTIFY progressChanged)        // 0 to 1, while one waits

public:
    enum Kind { Absent, Offer, Waiting, Words, Silent, Failed, Unsupported };
    Q_ENUM(Kind)
    static Kind kindOf(const Transcript &transcript);
    static double estimate(milliseconds waited, int seconds);               // for a message of that length

    using QQuickItem::QQuickItem;

    void setSound(const SoundFile &sound);
    Kind kind() const { return m_kind; }
    QString text() const { return m_transcript.text.trimmed(); }
    bool isStreaming() const { return m_transcript.status == Transcript::Processing; }
    bool isLong() const { return !isStreaming() && text().size() > 220; }
    double progress() const;

    Q_INVOKABLE void request();

signals:
    void soundChanged();
    void changed();
    void progressChanged();

protected:
    void componentComplete() override;
    void itemChange(ItemChange change, const ItemChangeData &value) override;

private:
    void refresh();
    void follow(bool isProcessing);
    void requestByItself();

    SessionProviders *m_providers = nullptr;
    SoundFile m_sound;
    Transcript m_transcript;
    Kind m_kind = Absent;
    bool m_hasBeenSeen = false;
    Timer m_ticker;
    milliseconds m_waitStart{0};
};
