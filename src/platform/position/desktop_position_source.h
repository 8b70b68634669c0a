#pragma once

#include "position_source.h"

#include <memory>

class QGeoPositionInfoSource;

// The desktop's location service. It is reached at the first question, and asks the user by itself.
class DesktopPositionSource : public PositionSource
{
public:
    DesktopPositionSource();
    ~DesktopPositionSource() override;

    bool isSwitchedOn() override;
    Permission permission() override;
    QCoro::Task<Permission> requestPermission() override;
    QCoro::Task<std::optional<Position>> current(milliseconds limit) override;
    std::optional<Position> lastKnown() override;
    void follow(double metres, Listener listener) override;
    void stopFollowing() override;

private:
    QGeoPositionInfoSource *source();                       // null on a desktop without one

    std::unique_ptr<QGeoPositionInfoSource> m_source;
    std::unique_ptr<QObject> m_following;                   // the listener's connections end with it
    bool m_wasRefused = false;
};
