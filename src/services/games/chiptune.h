#pragma once

#include "chiptune_sounds.h"
#include "utils/turns.h"
#include "utils/worker.h"

#include <QSet>

class MediaPlayer;
class MediaPlayers;
class Preferences;

// Plays the word game's sounds, one at a time: a new one cuts the last one short. Whatever fails stays silent.
class Chiptune
{
public:
    Chiptune(MediaPlayers &players, Preferences &preferences, const QString &temporaryFolder);
    ~Chiptune();

    void word(int count, bool bonus) { playNotes(chiptune::wordJingle(count, bonus)); }
    void sad() { playNotes(chiptune::sadJingle()); }
    void rustle();

    bool muted() const;                         // on this device, whoever is signed in
    void setMuted(bool isMuted);

private:
    void playNotes(const chiptune::Notes &notes);
    QCoro::Task<> play(QString key, std::function<QByteArray()> render, double volume);
    Turn stop();

    MediaPlayers &m_players;
    Preferences &m_preferences;
    QString m_folder;
    QSet<QString> m_written;                    // by this run: an earlier one may have left something else
    std::unique_ptr<MediaPlayer> m_player;
    Turns m_sounds;
    Worker m_worker;
};
