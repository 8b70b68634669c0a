#pragma once

#include "movie_file.h"
#include "moving_places.h"
#include "platform/animator.h"
#include "utils/timer.h"
#include "utils/turns.h"
#include "utils/worker.h"
#include "widgets/engine/engine_object.h"

#include <QCache>
#include <QQuickTextureFactory>
#include <QSize>

class LottieMovies;

// One file at one size, for all views that show it so. Its frames are drawn shortly before they are needed.
class LottieMovie : public QObject
{
    Q_OBJECT

public:
    struct Key
    {
        QString path;
        qint64 changedAt = 0;                       // the file
        QSize pixels;
        QRgb tint = 0;                              // of all of it; 0 = its own colours

        bool operator==(const Key &) const = default;
        friend size_t qHash(const Key &key, size_t seed = 0)
        {
            return qHashMulti(seed, key.path, key.changedAt, key.pixels.width(), key.pixels.height(), key.tint);
        }
    };
    using Frame = std::shared_ptr<QQuickTextureFactory>;

    LottieMovie(LottieMovies &movies, const Key &key) : m_movies(movies), m_key(key) {}
    ~LottieMovie() override;

    // The frame, or null while it isn't drawn. Asks for it, and for some of those that follow.
    Frame frame(int number, int following = 0);
    void open();                                    // to learn how long it is
    const MovieFile *file() const { return m_file.get(); }     // null until it is open
    bool isBroken() const { return m_isBroken; }

signals:
    void changed();                                 // it is open, has more frames, or can't be read

private:
    QCoro::Task<> work();
    QCoro::Task<> draw(QList<int> numbers);
    qint64 bytes() const;                           // of all frames together
    int drawn(int number) const;                    // the frame that is shown for it

    LottieMovies &m_movies;
    const Key m_key;
    std::shared_ptr<MovieFile> m_file;
    QList<int> m_wanted;
    bool m_isWorking = false;
    bool m_isBroken = false;
    Turns m_life;
};

class LottieMovies : public QObject
{
    Q_OBJECT

public:
    explicit LottieMovies(QObject *parent) : QObject(parent) {}
    ~LottieMovies() override { m_end.request_stop(); }

    std::shared_ptr<LottieMovie> find(const QString &path, QSize pixels, QRgb tint = 0);

    // Where the file of an address of the service lies on this machine, fetched when needed; throws. Once it was there, it
    // is found at once.
    std::function<QCoro::Task<QString>(QString url)> fetch;
    QString fetched(const QString &url) const;      // null until then
    QCoro::Task<QString> fetchWithin(QString url, milliseconds limit);

    MovingPlaces places;                            // of emoji

private:
    friend LottieMovie;

    void count(qint64 bytes);                       // that somebody shows from now on, or no more
    void forget();                                  // the frames of those that nobody shows

    static constexpr qint64 s_mostBytes = 64 << 20;

    QHash<LottieMovie::Key, std::weak_ptr<LottieMovie>> m_movies;       // those that somebody shows
    QHash<QString, QString> m_paths;                                    // by address
    QCache<std::pair<LottieMovie::Key, int>, LottieMovie::Frame> m_frames{s_mostBytes};
    qint64 m_bytes = 0;                             // of all frames of those that somebody shows
    int m_step = 1;                                 // every how many of them is drawn, so that they have room
    Timer m_forgetting;
    std::stop_source m_end;
    const std::shared_ptr<Animator> m_animator = std::make_shared<Animator>(m_end.get_token());
    Worker m_worker;                                // of the animator too: goes before it
    Turns m_life;
};
