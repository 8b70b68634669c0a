#pragma once

#include "platform/position/position_source.h"
#include "utils/timer.h"
#include "utils/turns.h"

#include <QJsonArray>

class LocationService;

// Takes this machine's positions to the service, a few at a time, for as long as it lives.
class PositionUploads
{
public:
    struct Owner
    {
        std::function<void(const Position &)> moved;
        std::function<void()> shareIsOver;                  // says the service; this may be destroyed in it
    };

    PositionUploads(PositionSource &positions, LocationService &service, qint64 messageId, Owner owner);
    ~PositionUploads();

    void start();
    bool hasPositions() const { return m_left > 0 || !m_points.isEmpty(); }        // or has had some

private:
    void queue(const Position &position);
    QCoro::Task<> flush();

    PositionSource &m_positions;
    LocationService &m_service;
    const qint64 m_messageId;
    const Owner m_owner;
    QJsonArray m_points;                                    // oldest first
    qint64 m_left = 0;                                      // points that have left the queue, sent or dropped
    std::optional<milliseconds> m_flushMark;                // of the last upload, or of the last "too fast"
    bool m_isSending = false;
    Timer m_flushing;
    Turns m_life;
};
