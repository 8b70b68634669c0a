#pragma once

#include <QHash>
#include <QStringList>

#include <memory>

class QSoundEffect;

// The program's own short sounds: "msg" (a new message) and "tuktuk" (a contact request knocks).
class SoundPlayer
{
public:
    virtual ~SoundPlayer() = default;
    virtual void play(const QString &sound) = 0;       // silent on a machine without sound
};

class DesktopSounds : public SoundPlayer
{
public:
    DesktopSounds();
    ~DesktopSounds() override;
    void play(const QString &sound) override;

private:
    QHash<QString, std::shared_ptr<QSoundEffect>> m_effects;
};

class ScriptedSounds : public SoundPlayer
{
public:
    QStringList played;
    void play(const QString &sound) override { played << sound; }
};
