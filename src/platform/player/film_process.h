#pragma once

#include "film_pictures.h"
#include "media_player.h"
#include "player_program.h"
#include "utils/timer.h"
#include "utils/turns.h"

#include <QSocketNotifier>

#include <chrono>
#include <optional>

// A process that plays one film or sound of a stranger's, which may have taken it over: nothing that it says is believed.
class FilmProcess : public QObject
{
    Q_OBJECT

public:
    FilmProcess(std::shared_ptr<PlayerProgram> program, film::Start::Kind kind, bool hasSound);
    ~FilmProcess() override;

    void open(int source, bool isArriving); // one that has its bytes, and still shows nothing for long, ends
    void tell(const film::Command &command, int handle = -1);
    void draw(const QSize &size);           // in pixels; none when nobody sees it
    void end(const QString &error, Trial::Blame blame);       // its last picture stays

    bool hasSound() const { return m_start.hasSound; }
    const MediaPlayer::State &state() const { return m_state; }
    const std::shared_ptr<FilmPictures> &pictures() const { return m_pictures; }        // once there is one

signals:
    void changed();                         // its state, or there is a new picture; this may be gone after it
    void soundLost();                       // once: the sound server has ended, and it can reach no other

private:
    QCoro::Task<> openInTurn(int source);
    void receive();
    Trial::Blame blame() const;
    bool take(const film::News &news);
    void limitSilence();

    const std::shared_ptr<PlayerProgram> m_program;
    const quint32 m_number;
    const film::Start m_start;
    const int m_socket;
    std::optional<QSocketNotifier> m_notifier;
    MediaPlayer::State m_state;
    std::shared_ptr<FilmPictures> m_pictures, m_coming;
    QSize m_wanted;
    int m_sizes = 0;                        // that the film has had
    bool m_isDrawn = false;                 // it has memory for its pictures
    bool m_isArriving = false;
    bool m_hasLostSound = false;
    Timer m_patience;
    Turnstile::Pass m_beginning;            // until it shows something
    Turns m_life;
    std::chrono::steady_clock::time_point m_second;
    int m_newsOfSecond = 0;
};
