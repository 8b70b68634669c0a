#pragma once

#include <QPointer>

#include <functional>

// One voice at a time, whatever screen it comes from: whoever begins to sound, or to record, has the one before pause.
class AudioFocus
{
public:
    // From the user's wish on, also while there is nothing to hear yet. `pause` is called when somebody else begins, unless
    // the holder is gone by then.
    void take(const QObject &holder, const std::function<void()> &pause)
    {
        const QPointer<const QObject> before = std::exchange(m_holder, &holder);
        const std::function<void()> pauseBefore = std::exchange(m_pause, pause);
        if (before && before != &holder)
            pauseBefore();
    }

private:
    QPointer<const QObject> m_holder;
    std::function<void()> m_pause;
};
