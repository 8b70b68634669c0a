/*
 * Renders a sound to a WAV file in the temporary folder, named by its key, and plays it with one
 * player that is made on first use. Each new sound and each muting goes through stop, which
 * outdates whatever is still being prepared.
 */
#include "chiptune.h"

#include "platform/player/media_player.h"
#include "platform/preferences.h"
#include "utils/background.h"
#include "utils/whole_file.h"

namespace {
const QString mutedKey = QStringLiteral("erudit_sound_muted");
}

Chiptune::Chiptune(MediaPlayers &players, Preferences &preferences, const QString &temporaryFolder)
    : m_players(players), m_preferences(preferences), m_folder(temporaryFolder)
{
}

Chiptune::~Chiptune() = default;

bool Chiptune::muted() const
{
    return m_preferences.getBool(mutedKey).value_or(false);
}

void Chiptune::setMuted(bool isMuted)
{
    // Also keeps a sound that is still being written from starting after the muting.
    if (isMuted)
        stop();
    m_preferences.setBool(mutedKey, isMuted);
}

void Chiptune::rustle()
{
    inBackground(play(QStringLiteral("shuffle1"), chiptune::renderRustle, 0.4));
}

void Chiptune::playNotes(const chiptune::Notes &notes)
{
    inBackground(play(chiptune::keyOf(notes), [notes] { return chiptune::render(notes); }, 0.45));
}

Turn Chiptune::stop()
{
    if (m_player)
        m_player->pause();
    // Pausing reaches only what is audible; the new turn makes a play that still waits for its
    // file give up.
    return m_sounds.next();
}

QCoro::Task<> Chiptune::play(QString key, std::function<QByteArray()> render, double volume)
{
    if (muted())
        co_return;
    const Turn sound = stop();
    const QString path = m_folder + "/erudit_jingle_" + key + ".wav";
    auto writing = m_worker.run([path, render, wasWritten = m_written.contains(key)] {
        // Only a file that this run wrote is reused, and only while it exists.
        return (wasWritten && QFile::exists(path)) || WholeFile(path).put(render());
    });
    const bool isThere = co_await writing;
    if (!isThere || !sound.isCurrent())
        co_return;
    m_written.insert(key);
    if (!m_player)
        m_player = m_players.create(MediaPlayers::Sound);
    m_player->setVolume(volume);
    m_player->open(path);
    m_player->play();
}
