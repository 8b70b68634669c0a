#pragma once

#include "inline_playback.h"
#include "providers/media/film_playback.h"
#include "round_video.h"
#include "screens/chat/bubble/message_row_item.h"
#include "widgets/window/sight.h"

// Plays a round video with its sound. Out of sight it pauses.
class HoneycombPlayer : public QQuickItem, private InlinePlayback::Film
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(RoundVideo video MEMBER m_video WRITE setVideo NOTIFY videoChanged REQUIRED)
    Q_PROPERTY(MessageRowItem *row MEMBER m_row NOTIFY rowChanged REQUIRED)
    Q_PROPERTY(MediaPlayer *player READ player NOTIFY changed)
    Q_PROPERTY(bool isReady READ isReady NOTIFY changed)                // its picture can be seen
    Q_PROPERTY(bool isPlaying READ isPlaying NOTIFY changed)
    Q_PROPERTY(bool isLoading READ isLoading NOTIFY changed)
    Q_PROPERTY(bool hasFailed READ hasFailed NOTIFY changed)
    Q_PROPERTY(double progress READ progress NOTIFY changed)            // of the download; 0 while nobody knows
    Q_PROPERTY(QString streamKey READ streamKey NOTIFY changed)         // while it arrives as it plays
    Q_PROPERTY(bool isWaiting READ isWaiting NOTIFY moved)              // it should play, but stands still
    Q_PROPERTY(double played READ played NOTIFY moved)                  // 0 to 1
    Q_PROPERTY(int duration READ duration NOTIFY moved)                 // in milliseconds
    Q_PROPERTY(QString label READ label NOTIFY moved)

public:
    using QQuickItem::QQuickItem;
    ~HoneycombPlayer() override;

    void setVideo(const RoundVideo &video);
    MediaPlayer *player() const { return m_film ? m_film->player() : nullptr; }
    bool isReady() const { return m_film && m_film->phase() == FilmPlayback::Ready; }
    bool isPlaying() const { return m_isPlaying; }
    bool isLoading() const { return m_film && (m_film->phase() == FilmPlayback::Loading || m_film->phase() == FilmPlayback::Downloading); }
    bool hasFailed() const { return m_film && m_film->phase() == FilmPlayback::Failed; }
    double progress() const { return m_film ? m_film->progress() : 0; }
    QString streamKey() const { return m_film && m_film->isStreaming() ? m_film->film().key : QString(); }
    bool isWaiting() const { return m_isPlaying && isReady() && player()->state().isBuffering; }
    double played() const;
    int duration() const;
    QString label() const;

    Q_INVOKABLE void press();               // plays, pauses, or tries again

signals:
    void videoChanged();
    void rowChanged();
    void changed();
    void moved();

protected:
    void componentComplete() override;

private:
    void playInline() override {}           // only the user starts it
    void pauseInline() override;

    void renew();
    void see();
    void play();
    void stop();
    void follow();

    RoundVideo m_video;
    MessageRowItem *m_row = nullptr;
    QPointer<ConversationMessages> m_conversation;          // in which it has played; the row may go before this
    std::unique_ptr<FilmPlayback> m_film;
    Sight m_sight{*this, 0.3};
    bool m_isVisible = false;
    bool m_isWanted = false;                // it is to sound, as soon as it can
    bool m_isPlaying = false;
};
