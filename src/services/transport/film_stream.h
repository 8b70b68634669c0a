#pragma once

#include "media_download.h"

#include <QFile>
#include <QPointer>
#include <QSocketNotifier>

class MediaPlayer;

// Gives a player a film that is still being fetched. Whoever has taken over the player can ask for anything, at any rate, and
// never read the answers: a thread of its own answers, so that it keeps only itself waiting, and has the bytes of this film alone.
class FilmStream : public QObject
{
    Q_OBJECT
public:
    FilmStream(MediaDownload &film, MediaPlayer &player);   // which opens it; throws when the machine has no handle left
    ~FilmStream() override;

    const MediaDownload *film() const { return m_film; }
    std::exception_ptr failure() const { return m_failure; }

signals:
    void broken();                          // what the player waits for won't come; told once

private:
    struct Supply;
    static constexpr milliseconds shortestPause{200};       // nobody seeks more often

    void follow();
    void followAhead();
    void offer(int place, const MediaDownload &download);
    void look();

    const QPointer<MediaDownload> m_film;
    std::unique_ptr<MediaDownload> m_ahead; // the rest of the film, when the player wants what is far from arriving
    std::array<std::shared_ptr<QFile>, 2> m_files;          // where the two grow
    const std::shared_ptr<Supply> m_supply;
    QSocketNotifier m_wishes;
    Timer m_pause;                          // until the service may be asked again
    milliseconds m_patience = shortestPause;
    std::exception_ptr m_failure;
    bool m_isBroken = false;                // and its owner knows
};
