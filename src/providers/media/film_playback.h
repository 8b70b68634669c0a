#pragma once

#include "platform/player/media_player.h"
#include "services/media/download_queue.h"
#include "utils/timer.h"
#include "utils/turns.h"

#include <stop_token>

class ApiService;
class ArrivingFilms;
class FilmStream;
class MediaFileCache;

struct Film
{
    QString url;
    QString key;                            // in the media cache
    qint64 size = 0;                        // in bytes; 0 = nobody knows
    QString file = {};                      // on this machine; nothing is fetched then

    bool operator==(const Film &) const = default;
};

// What it takes to play films of the service.
struct FilmServices
{
    ApiService &api;
    MediaFileCache &media;
    ArrivingFilms &arriving;
    MediaPlayers &players;
    DownloadQueue queue = {};
    QHash<QString, std::chrono::milliseconds> places = {};  // where those in bubbles go on, by their address
};

// A film with its player: from the cache, else while it still arrives, else when all of it is there. What fails is tried
// again. Out of view is out of memory: a film that nobody sees has no player for long. It goes on where it was, as does one
// whose way breaks.
class FilmPlayback : public QObject
{
    Q_OBJECT

public:
    struct Manner
    {
        int attempts = 1;                   // with 2 s, 4 s and so on between them; a single one tries both ways
        bool waitsItsTurn = false;          // for a whole download: only a few run at once
        bool isStreamed = true;             // else it plays when all of it is there
        double volume = 1;
        bool isCovering = false;
        bool isInBubble = false;            // among many, and it goes on where it was also after it was scrolled away
        bool isLooping = true;
        const char *name = "";              // on the console
    };
    enum Phase { Resting, Loading, Queued, Downloading, Ready, Failed };

    FilmPlayback(FilmServices &services, const Film &film, const Manner &manner);
    ~FilmPlayback() override;

    void setSeen(bool isSeen);              // at first it is
    void load();                            // does nothing while there is a player, or will be
    void loadAnew();                        // with all attempts
    void release();                         // the player goes, and whatever is on its way; a download stops

    Phase phase() const { return m_phase; }
    double progress() const { return m_progress; }          // of a whole download, 0 to 1
    bool isStreaming() const { return m_isStreaming; }
    MediaPlayer *player() const { return m_player.get(); }  // while loading, it is there before it is ready
    const QString &error() const { return m_error; }
    const Film &film() const { return m_film; }

signals:
    void changed();                         // the phase, the progress or the player
    void moved();                           // the player's state

private:
    QCoro::Task<> run();
    QCoro::Task<QString> findFile();
    QCoro::Task<QString> download();
    QCoro::Task<> fetchInTurn(Deferred<QString> result);
    QCoro::Task<QString> fetch(Deferred<QString> result);
    QCoro::Task<> fetchInto(Deferred<QString> result);
    QCoro::Task<> open(QString file);
    void follow();
    void breakOff();
    void keepPlace();
    void leaveSoon();
    void failed(const QString &error);
    void recover();
    void leaveStream();
    void set(Phase phase);

    FilmServices &m_services;
    const Film m_film;
    const Manner m_manner;
    std::unique_ptr<MediaPlayer> m_player;
    std::unique_ptr<FilmStream> m_stream;   // to the player
    Phase m_phase = Resting;
    double m_progress = 0;
    bool m_isStreaming = false;
    bool m_refusesStream = false;           // it broke once
    int m_attempt = 0;
    Trial m_trial;                          // of all that is there
    QString m_error;
    std::chrono::milliseconds m_resumeAt{0};
    std::optional<Deferred<QString>> m_download;
    std::stop_source m_stop;                // of its bytes; who only leaves lets them come into the cache
    std::optional<Deferred<>> m_opening;
    Timer m_ending;                         // of a stream that broke
    Timer m_retry;
    bool m_isSeen = true;
    Timer m_leaving;
    Turns m_life;
};
