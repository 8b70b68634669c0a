#pragma once

#include "utils/clock.h"
#include "utils/deferred.h"

#include <QCoroTask>

#include <optional>

struct Position
{
    double latitude = 0;
    double longitude = 0;
    double accuracy = 0;                                    // metres
    std::optional<double> heading;                          // degrees
};

// Where this machine is, as exactly as it can tell.
class PositionSource
{
public:
    enum class Permission { denied, deniedForever, whileInUse, always };

    struct Listener
    {
        std::function<void(const Position &)> moved;
        std::function<void(const QString &)> failed;        // it may still go on
    };

    virtual ~PositionSource() = default;

    virtual bool isSwitchedOn() = 0;
    virtual Permission permission() = 0;
    virtual QCoro::Task<Permission> requestPermission() = 0;
    virtual QCoro::Task<std::optional<Position>> current(milliseconds limit) = 0;
    virtual std::optional<Position> lastKnown() = 0;

    // Tells of every way of at least so many metres, in place of an earlier listener.
    virtual void follow(double metres, Listener listener) = 0;
    virtual void stopFollowing() = 0;
};

// For tests: the machine is where they say.
class ScriptedPositionSource : public PositionSource
{
public:
    bool isOn = true;
    Permission given = Permission::always;
    Permission answer = Permission::denied;                 // of the user, when asked
    std::optional<Position> here, earlier;
    bool isSlow = false;                                    // it isn't known before the test resolves `found`
    Deferred<> found;

    bool isFollowed() const { return bool(m_listener.moved); }
    void moveTo(const Position &position)
    {
        here = position;
        if (const auto moved = m_listener.moved)
            moved(position);
    }

    bool isSwitchedOn() override { return isOn; }
    Permission permission() override { return given; }
    QCoro::Task<Permission> requestPermission() override { co_return given = answer; }
    QCoro::Task<std::optional<Position>> current(milliseconds) override
    {
        if (isSlow)
            co_await found;
        co_return here;
    }
    std::optional<Position> lastKnown() override { return earlier; }
    void follow(double, Listener listener) override { m_listener = std::move(listener); }
    void stopFollowing() override { m_listener = {}; }

private:
    Listener m_listener;
};
