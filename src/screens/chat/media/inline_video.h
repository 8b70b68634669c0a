#pragma once

#include "inline_playback.h"
#include "media_grid.h"
#include "providers/media/film_playback.h"
#include "widgets/window/sight.h"

// A video in its bubble: loads by itself when it is small and looked at, plays without a sound, and rests after the
// second time.
class InlineVideo : public QQuickItem, private InlinePlayback::Film
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(MediaTile tile MEMBER m_tile WRITE setTile NOTIFY tileChanged REQUIRED)
    Q_PROPERTY(MessageRowItem *row MEMBER m_row NOTIFY rowChanged REQUIRED)
    Q_PROPERTY(bool loadsByItself MEMBER m_loadsByItself NOTIFY changed)
    Q_PROPERTY(Show show READ show NOTIFY changed)
    Q_PROPERTY(MediaPlayer *player READ player NOTIFY changed)
    Q_PROPERTY(bool isReady READ isReady NOTIFY changed)
    Q_PROPERTY(bool hasPicture READ hasPicture NOTIFY changed)          // it can be seen; else there may only be a sound to hear
    Q_PROPERTY(bool isBuffering READ isBuffering NOTIFY moved)
    Q_PROPERTY(double progress READ progress NOTIFY changed)
    Q_PROPERTY(QString label READ label NOTIFY moved)
    Q_PROPERTY(QString streamKey READ streamKey NOTIFY changed)         // while it arrives as it plays

public:
    enum Show { Nothing, ToDownload, ToPlay, ToPlayAgain, Waiting, Loading, Downloading, Failed };     // what lies on it
    Q_ENUM(Show)

    using QQuickItem::QQuickItem;
    ~InlineVideo() override;

    void setTile(const MediaTile &tile);
    Show show() const;
    MediaPlayer *player() const { return m_film ? m_film->player() : nullptr; }
    bool isReady() const { return m_film && m_film->phase() == FilmPlayback::Ready; }
    bool hasPicture() const { return isReady() && !player()->state().size.isEmpty(); }
    bool isBuffering() const { return isReady() && player()->state().isBuffering; }
    double progress() const { return m_film ? m_film->progress() : 0; }
    QString label() const;
    QString streamKey() const { return m_film && m_film->isStreaming() ? m_film->film().key : QString(); }

    Q_INVOKABLE void press();               // what a click does; `opened` when it wants the whole window
    Q_INVOKABLE void goOn();                // the window has been given back, if this had it

signals:
    void tileChanged();
    void rowChanged();
    void changed();
    void moved();
    void opened();

protected:
    void componentComplete() override;

private:
    void playInline() override;
    void pauseInline() override;

    QCoro::Task<> lookIntoCache();
    void see();
    void setVisible(bool isVisible);
    void report();
    bool mayLoad() const;
    void loadSoon();                        // unless it is out of sight by then
    void load();
    void learnShape();
    void follow();
    void restart();
    InlinePlayback &others() const { return m_conversation->inlineVideos(); }

    MediaTile m_tile;
    MessageRowItem *m_row = nullptr;
    QPointer<ConversationMessages> m_conversation;          // in which it was seen; the row may go before this
    bool m_loadsByItself = false;
    std::unique_ptr<FilmPlayback> m_film;
    bool m_isVisible = false;
    bool m_isOpened = false;                // over the whole window
    bool m_isWanted = false;                // the user has asked for it
    bool m_isCancelled = false;
    std::optional<bool> m_isCached;         // nobody knows at first
    int m_rounds = 0;
    std::optional<std::chrono::milliseconds> m_length;      // once it is known, also while it has no player
    bool m_isResting = false;               // it has been played often enough
    std::chrono::milliseconds m_lastPosition{0};
    std::chrono::milliseconds m_lastShown{0};
    std::pair<bool, bool> m_course;         // whether it was playing, and waiting for more
    Sight m_sight{*this, 0.5};
    qreal m_seenAt = -1;
    Timer m_settling;
    Turns m_life;
};
