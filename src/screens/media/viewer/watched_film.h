#pragma once

#include "providers/media/film_playback.h"
#include "screens/media/media_tile.h"

// The film that somebody watches, and what is done with it.
class WatchedFilm : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool isSeen MEMBER m_isSeen WRITE setSeen)               // else it rests
    Q_PROPERTY(MediaPlayer *player READ player NOTIFY changed)
    Q_PROPERTY(bool isReady READ isReady NOTIFY changed)
    Q_PROPERTY(bool hasFailed READ hasFailed NOTIFY changed)
    Q_PROPERTY(QString error READ error NOTIFY changed)
    Q_PROPERTY(double progress READ progress NOTIFY changed)            // of a whole download; 0 otherwise
    Q_PROPERTY(QString streamKey READ streamKey NOTIFY changed)
    Q_PROPERTY(qreal shape MEMBER m_shape NOTIFY changed)               // width / height
    Q_PROPERTY(bool isDrawn MEMBER m_isDrawn NOTIFY changed)            // a picture of it is seen; the last stays until it goes on
    Q_PROPERTY(bool hasPicture READ hasPicture NOTIFY changed)          // else there is only its sound
    Q_PROPERTY(bool isPlaying READ isPlaying NOTIFY moved)
    Q_PROPERTY(bool isWaiting READ isWaiting NOTIFY moved)              // it should play, but stands still
    Q_PROPERTY(qreal position READ position NOTIFY moved)               // in milliseconds
    Q_PROPERTY(qreal duration READ duration NOTIFY moved)
    Q_PROPERTY(QString time READ time NOTIFY moved)
    Q_PROPERTY(QString length READ length NOTIFY moved)

public:
    using QObject::QObject;

    Q_INVOKABLE void watch(const MediaTile &film);
    Q_INVOKABLE void watchFile(const QString &path);        // on this machine
    void watch(const Film &film, const FilmPlayback::Manner &manner);
    void setSeen(bool isSeen);
    Q_INVOKABLE void rest();                                // also when it isn't ready yet: it won't begin by itself
    Q_INVOKABLE void retry();
    Q_INVOKABLE void goOn();                                // after a rest; what has failed meanwhile is tried again
    Q_INVOKABLE void toggle();
    Q_INVOKABLE void seek(qreal milliseconds);
    Q_INVOKABLE void skip(qreal milliseconds);

    MediaPlayer *player() const { return m_film ? m_film->player() : nullptr; }
    bool isReady() const { return m_film && m_film->phase() == FilmPlayback::Ready; }
    bool hasFailed() const { return m_film && m_film->phase() == FilmPlayback::Failed; }
    QString error() const;
    double progress() const { return m_film && m_film->phase() == FilmPlayback::Downloading ? m_film->progress() : 0; }
    QString streamKey() const { return m_film && m_film->isStreaming() ? m_film->film().key : QString(); }
    bool hasPicture() const { return !isReady() || !player()->state().size.isEmpty(); }
    bool isPlaying() const { return isReady() && player()->state().isPlaying; }
    bool isWaiting() const { return isPlaying() && player()->state().isBuffering; }
    qreal position() const { return isReady() ? qreal(player()->state().position.count()) : 0; }
    qreal duration() const { return isReady() ? qreal(player()->state().duration.count()) : 0; }
    QString time() const;
    QString length() const;

signals:
    void changed();
    void moved();

private:
    static constexpr qreal usualShape = 16.0 / 9;

    void play();
    void follow();

    std::unique_ptr<FilmPlayback> m_film;
    bool m_isSeen = true;
    bool m_isDrawn = false;
    qreal m_shape = usualShape;
    bool m_isWanted = false;                // it is to play, as soon as it can
};
