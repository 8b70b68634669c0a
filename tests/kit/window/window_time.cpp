#include "window_time.h"

#include "kit/manual_clock.h"
#include "kit/qt/quick.h"
#include "kit/waiting.h"

#include <QAbstractAnimation>
#include <QAnimationDriver>
#include <QGuiApplication>
#include <QQmlEngine>
#include <QQmlIncubationController>
#include <QQuickWindow>
#include <QTimer>

namespace {
constexpr milliseconds frame(16);

// Serves from the start of the process, so that no timer of the program is on another one. The date is the machine's, like
// that of the service.
class WindowClock : public ManualClock
{
public:
    WindowClock()
    {
        betweenTimers = [] {};
        qputenv("QT_QPA_UPDATE_IDLE_TIME", "0");            // a frame comes with the next events, not some ms later
    }
    QDateTime now() const override { return QDateTime::currentDateTime(); }
} s_clock;

class Movements : public QAnimationDriver
{
public:
    qint64 elapsed() const override { return (s_clock.elapsed() - m_start).count(); }

protected:
    void start() override
    {
        m_start = s_clock.elapsed();
        QAnimationDriver::start();
    }

private:
    milliseconds m_start{0};
};

// While only pauses run, Qt measures them by the machine's time. This one runs always.
class EndlessMovement : public QAbstractAnimation
{
public:
    int duration() const override { return -1; }

protected:
    void updateCurrentTime(int) override {}
};

struct Ticker
{
    Ticker()
    {
        if (QAnimationDriver *ofWindows = qt_quick::driverOfWindows())
            ofWindows->uninstall();
        movements.install();
        endless.start();
        timer.callOnTimeout([this] { advance(frame); });
        timer.start(frame);
    }
    void advance(milliseconds time)
    {
        s_clock.advance(time);
        movements.advance();
    }

    Movements movements;
    EndlessMovement endless;
    QTimer timer;
};

Ticker &ticker()
{
    static auto &ticker = *new Ticker;                      // Qt's side of it goes first
    return ticker;
}
}

void followTests()
{
    ticker();
}

// Also of what the windows build between their frames.
static void restWithWindows()
{
    for (bool isBuilding = true; isBuilding;) {
        rest();
        isBuilding = false;
        for (QWindow *window : QGuiApplication::allWindows()) {
            auto *drawn = qobject_cast<QQuickWindow *>(window);
            const QQmlEngine *engine = drawn ? qmlEngine(drawn) : nullptr;
            QQmlIncubationController *builder = engine ? engine->incubationController() : nullptr;
            if (builder && builder->incubatingObjectCount() > 0) {
                builder->incubateFor(100);
                isBuilding = true;
            }
        }
    }
}

void pass(int ms)
{
    ticker().timer.stop();
    const milliseconds end = s_clock.elapsed() + milliseconds(ms);
    const milliseconds step = std::clamp(milliseconds(ms / 8), frame, 6 * frame);      // few frames, which cost the most
    for (restWithWindows(); s_clock.elapsed() < end; restWithWindows())
        ticker().advance(std::min({step, std::max(s_clock.untilNext(), milliseconds(1)), end - s_clock.elapsed()}));
    ticker().timer.start();
}
