#include "inline_playback.h"

#include <algorithm>

using namespace std::chrono_literals;

void InlinePlayback::report(Film &film, qreal distance)
{
    const auto seen = std::find_if(m_seen.begin(), m_seen.end(), [&](const Seen &seen) { return seen.film == &film; });
    if (seen == m_seen.end())
        m_seen.append({&film, distance});
    else
        seen->distance = distance;
    schedule();
}

void InlinePlayback::unregister(Film &film)
{
    m_seen.removeIf([&](const Seen &seen) { return seen.film == &film; });
    if (m_current == &film)
        m_current = nullptr;
    schedule();
}

void InlinePlayback::schedule()
{
    m_choosing.start(200ms, [this] {
        if (m_isSuspended)
            return;
        if (m_isScrolling)
            schedule();
        else
            select();
    });
}

void InlinePlayback::select()
{
    const auto nearest = std::min_element(m_seen.begin(), m_seen.end(), [](const Seen &one, const Seen &other) { return one.distance < other.distance; });
    Film *const chosen = nearest == m_seen.end() ? nullptr : nearest->film;
    Film *const before = std::exchange(m_current, chosen);
    if (before && before != chosen)
        before->pauseInline();
    if (chosen)
        chosen->playInline();
}

void InlinePlayback::setScrollActive(bool isActive)
{
    if (std::exchange(m_isScrolling, isActive) != isActive && !isActive)
        schedule();
}

void InlinePlayback::suspend(bool isSuspended)
{
    if (std::exchange(m_isSuspended, isSuspended) == isSuspended)
        return;
    if (!isSuspended) {
        schedule();
        return;
    }
    m_choosing.stop();
    const QList<Seen> seen = m_seen;
    for (const Seen &one : seen)
        one.film->pauseInline();
}

void InlinePlayback::playAtOnce(Film &film)
{
    if (m_isSuspended)
        return;
    Film *const before = std::exchange(m_current, &film);
    if (before && before != &film)
        before->pauseInline();
    film.playInline();
}

void InlinePlayback::playLoud(const Film &film)
{
    m_loud = &film;
    suspend(true);
}

void InlinePlayback::endLoud(const Film &film)
{
    if (m_loud != &film)
        return;
    m_loud = nullptr;
    suspend(false);
}
