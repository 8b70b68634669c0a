#pragma once

#include <QHash>
#include <QStringList>

#include <memory>

class OwnSound;

// The program's own short sounds: "msg" (a new message), "tuktuk" (a contact request knocks), and for calls
// "ringtone" and "ringback".
class SoundPlayer
{
public:
    virtual ~SoundPlayer() = default;
    virtual void play(const QString &sound) = 0;                        // silent on a machine without sound
    virtual bool repeat(const QString &sound, qreal volume = 1) = 0;    // until it is stopped; false: it can't be played
    virtual void stop(const QString &sound) = 0;
};

class DesktopSounds : public SoundPlayer
{
public:
    DesktopSounds();
    ~DesktopSounds() override;
    void play(const QString &sound) override;
    bool repeat(const QString &sound, qreal volume = 1) override;
    void stop(const QString &sound) override;

private:
    QHash<QString, std::shared_ptr<OwnSound>> m_heard;      // the latest of each sound
};

class ScriptedSounds : public SoundPlayer
{
public:
    QStringList played;
    QStringList repeating;
    bool isBroken = false;
    void play(const QString &sound) override { played << sound; }
    bool repeat(const QString &sound, qreal = 1) override
    {
        stop(sound);
        if (!isBroken)
            repeating << sound;
        return !isBroken;
    }
    void stop(const QString &sound) override { repeating.removeAll(sound); }
};
