#include "desktop_position_source.h"

#include "utils/deferred.h"
#include "utils/timer.h"

#include <QGeoPositionInfoSource>

using namespace Qt::StringLiterals;

namespace {

std::optional<Position> positionOf(const QGeoPositionInfo &info)
{
    if (!info.isValid())
        return std::nullopt;
    Position position{info.coordinate().latitude(), info.coordinate().longitude()};
    if (info.hasAttribute(QGeoPositionInfo::HorizontalAccuracy))
        position.accuracy = info.attribute(QGeoPositionInfo::HorizontalAccuracy);
    if (info.hasAttribute(QGeoPositionInfo::Direction))
        position.heading = info.attribute(QGeoPositionInfo::Direction);
    return position;
}

} // namespace

DesktopPositionSource::DesktopPositionSource() = default;
DesktopPositionSource::~DesktopPositionSource() = default;

QGeoPositionInfoSource *DesktopPositionSource::source()
{
    if (m_source)
        return m_source.get();
    m_source.reset(QGeoPositionInfoSource::createSource(u"geoclue2"_s, {{u"desktopId"_s, u"kolta"_s}}, nullptr));
    if (!m_source)
        return nullptr;
    QObject::connect(m_source.get(), &QGeoPositionInfoSource::errorOccurred, m_source.get(), [this](QGeoPositionInfoSource::Error error) {
        m_wasRefused = error == QGeoPositionInfoSource::AccessError;
    });
    return m_source.get();
}

bool DesktopPositionSource::isSwitchedOn()
{
    return source() != nullptr;
}

PositionSource::Permission DesktopPositionSource::permission()
{
    return m_wasRefused ? Permission::denied : Permission::whileInUse;
}

// The desktop asks when the next position is wanted.
QCoro::Task<PositionSource::Permission> DesktopPositionSource::requestPermission()
{
    m_wasRefused = false;
    co_return permission();
}

QCoro::Task<std::optional<Position>> DesktopPositionSource::current(milliseconds limit)
{
    if (!source())
        co_return std::nullopt;
    Deferred<std::optional<Position>> found;
    const auto answer = [found](const QGeoPositionInfo &info) { Deferred(found).resolve(positionOf(info)); };
    QObject asking;
    QObject::connect(source(), &QGeoPositionInfoSource::positionUpdated, &asking, answer, Qt::QueuedConnection);
    QObject::connect(source(), &QGeoPositionInfoSource::errorOccurred, &asking, [answer] { answer({}); }, Qt::QueuedConnection);
    Timer patience;
    patience.start(limit, [answer] { answer({}); });
    source()->requestUpdate(int(limit.count()));
    co_return co_await found;
}

std::optional<Position> DesktopPositionSource::lastKnown()
{
    return source() ? positionOf(source()->lastKnownPosition()) : std::nullopt;
}

void DesktopPositionSource::follow(double metres, Listener listener)
{
    stopFollowing();
    if (!source())
        return listener.failed(u"no location service"_s);
    m_following = std::make_unique<QObject>();
    QObject::connect(source(), &QGeoPositionInfoSource::positionUpdated, m_following.get(),
                     [metres, moved = listener.moved, told = QGeoCoordinate()](const QGeoPositionInfo &info) mutable {
        if (!info.isValid() || (told.isValid() && told.distanceTo(info.coordinate()) < metres))
            return;
        told = info.coordinate();
        moved(*positionOf(info));
    });
    QObject::connect(source(), &QGeoPositionInfoSource::errorOccurred, m_following.get(),
                     [failed = listener.failed](QGeoPositionInfoSource::Error error) {
        failed(error == QGeoPositionInfoSource::AccessError ? u"no access to the location service"_s : u"no position"_s);
    });
    source()->startUpdates();
}

void DesktopPositionSource::stopFollowing()
{
    if (std::exchange(m_following, nullptr))
        m_source->stopUpdates();
}
