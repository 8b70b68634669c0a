#pragma once

#include "platform/ffmpeg.h"
#include "providers/media/film_playback.h"
#include "story_draft.h"

#include <QTemporaryDir>

// A film, and the part of it that is to be the story. That part plays round and round. Times are in milliseconds.
class StoryTrimmer : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(MediaPlayer *player READ player NOTIFY changed)
    Q_PROPERTY(bool isShown MEMBER m_isShown WRITE setShown NOTIFY changed)         // else it rests
    Q_PROPERTY(bool isReady MEMBER m_isReady NOTIFY changed)
    Q_PROPERTY(QString error MEMBER m_error NOTIFY changed)
    Q_PROPERTY(int duration READ duration NOTIFY changed)
    Q_PROPERTY(QStringList timeLine READ timeLine NOTIFY changed)
    Q_PROPERTY(int frameCount READ frameCount CONSTANT)
    Q_PROPERTY(QStringList frames MEMBER m_frames NOTIFY framesChanged)             // picture files, as they come
    Q_PROPERTY(int start READ start NOTIFY trimmed)
    Q_PROPERTY(int end READ end NOTIFY trimmed)
    Q_PROPERTY(QString lengthLine READ lengthLine NOTIFY trimmed)
    Q_PROPERTY(bool isPlaying READ isPlaying NOTIFY moved)
    Q_PROPERTY(int position READ position NOTIFY moved)

public:
    enum Grip { Start, End, Whole };
    Q_ENUM(Grip)

    using QObject::QObject;

    Q_INVOKABLE void open(const QString &path);
    void open(const QString &path, FilmServices &services);
    Q_INVOKABLE void togglePlay();
    // The part stays within the film, and as long as a story may be. `Whole` is held by its start.
    Q_INVOKABLE void drag(Grip grip, int time);
    Q_INVOKABLE void letGo();
    Q_INVOKABLE void confirm(StoryDraft *draft);

    MediaPlayer *player() const { return m_film ? m_film->player() : nullptr; }
    void setShown(bool isShown);
    int duration() const { return int(m_duration.count()); }
    QStringList timeLine() const;
    static int frameCount() { return 12; }
    int start() const { return int(m_start.count()); }
    int end() const { return int(m_end.count()); }
    QString lengthLine() const;
    bool isPlaying() const { return player() && player()->state().isPlaying; }
    int position() const { return player() ? int(player()->state().position.count()) : 0; }

signals:
    void changed();
    void framesChanged();
    void trimmed();
    void moved();
    void made(const QVariant &story);       // a StoryEditResult

private:
    void follow();
    void begin();
    void fail(const QString &why);
    void restart();
    void play();
    void pause();
    QCoro::Task<> readFrames();

    QString m_path;
    std::unique_ptr<FilmPlayback> m_film;
    bool m_isShown = true;
    bool m_isReady = false;
    QString m_error;
    milliseconds m_duration{0}, m_start{0}, m_end{0};
    bool m_isTrimming = false;
    bool m_isReturning = false;             // to the start: the player has yet to get there
    QStringList m_frames;
    std::optional<QTemporaryDir> m_frameFolder;
    Ffmpeg m_ffmpeg;
    Timer m_restart;
    Turns m_life;
};
