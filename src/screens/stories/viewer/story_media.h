#pragma once

#include "providers/media/film_playback.h"
#include "story_reel.h"

#include <QCoroTask>
#include <QtQml/qqmlregistration.h>

// The picture or film of one item, from the moment when it is asked for. What is on its way for it ends with it.
class StoryMedia : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The playback makes one for each item that it comes to")
    Q_PROPERTY(bool isFilm READ isFilm CONSTANT)
    Q_PROPERTY(bool isReady READ isReady NOTIFY changed)
    Q_PROPERTY(bool isFetched READ isFetched NOTIFY changed)
    Q_PROPERTY(QString picture READ picture NOTIFY changed)
    Q_PROPERTY(bool isPictureFile READ isPictureFile NOTIFY changed)
    Q_PROPERTY(MediaPlayer *player READ player NOTIFY changed)
    Q_PROPERTY(bool isWaiting READ isWaiting NOTIFY changed)            // it should play, but stands still
    Q_PROPERTY(QSize filmSize READ filmSize NOTIFY changed)

public:
    StoryMedia(const StoryItem &item, FilmServices &services) : m_item(item), m_services(services) {}
    ~StoryMedia() override;

    void load();
    Q_INVOKABLE void notePictureRead();                     // or that it can't be: it gets its time all the same

    const StoryItem &item() const { return m_item; }
    bool isFilm() const { return !m_item.isImage(); }
    bool isReady() const { return m_isReady; }
    bool isBroken() const { return m_isBroken; }
    bool isFetched() const { return m_isFetched; }          // it isn't on this machine, and may take its time
    QString picture() const { return m_picture; }           // a file, else the address; empty until that is known
    bool isPictureFile() const { return m_picture != m_item.mediaUrl || !m_item.isRemote(); }
    MediaPlayer *player() const { return m_film ? m_film->player() : nullptr; }
    bool isWaiting() const { return canPlay() && player()->state().isPlaying && player()->state().isBuffering; }
    QSize filmSize() const { return player() ? player()->state().size : QSize(); }

    milliseconds duration() const;                          // 0 = nobody knows
    bool isStalled() const;
    void setSeen(bool isSeen);
    void setPlaying(bool isPlaying);
    void setLooping(bool isLooping);
    void rewind();

signals:
    void changed();

private:
    QCoro::Task<> fetchPicture();
    void loadFilm();
    void followFilm();
    void keepToPart();
    bool canPlay() const { return m_film && m_film->phase() == FilmPlayback::Ready; }
    void log(const QString &what, bool isError = false) const;

    const StoryItem m_item;
    FilmServices &m_services;
    const milliseconds m_askedAt = Clock::current().elapsed();
    bool m_isReady = false;
    bool m_isBroken = false;
    bool m_isFetched = false;
    bool m_isReturning = false;             // to the part's start: the player has yet to get there
    QString m_picture;
    std::unique_ptr<FilmPlayback> m_film;
    QPointer<MediaPlayer> m_playing;                        // they were told so; a broken stream brings a new one
    QPointer<MediaPlayer> m_looping;
    Turns m_life;
};
