#pragma once

#include "utils/turns.h"

#include <QCoroTask>

#include <atomic>

class QSoundEffect;

// A short WAV file that the program made itself, heard as long as this lives: once, or again and again.
class OwnSound
{
public:
    explicit OwnSound(const QString &path, qreal volume = 1, bool isEndless = false);
    ~OwnSound();
    Q_DISABLE_COPY_MOVE(OwnSound)

private:
    QCoro::Task<> begin(QString path, qreal volume, bool isEndless);

    const std::shared_ptr<std::atomic<bool>> m_isOver = std::make_shared<std::atomic<bool>>(false);
    std::unique_ptr<QSoundEffect> m_effect;
    Turns m_life;
};
