/*
 * Times the frames of a window through signals of its scene graph and turns them into text lines
 * twice a second. Entering a window creates a Recorder and connects it; the drawing thread fills
 * it, while measure() on the timer reads its samples and passes them through FrameFigures. Leaving
 * the window or being destroyed cuts the connections.
 */
#include "frame_meter.h"

#include "platform/process_memory.h"
#include "widgets/qt/scene.h"
#include "widgets/qt/shared_picture.h"

#include <QLoggingCategory>
#include <QMutex>
#include <QQuickWindow>
#include <QScreen>

using namespace std::chrono_literals;

namespace {

// FrameFigures::of() divides by the same 3 s when the samples span too little time; change both
// together.
constexpr qint64 remembered = 3'000'000;            // µs

// Frames are shorter than what the program's clock can tell apart.
qint64 microseconds()
{
    return std::chrono::duration_cast<std::chrono::microseconds>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

} // namespace

// began and drawn are touched only by the three signal handlers, so they need no lock. The samples
// are also read by measure(), hence the mutex.
struct FrameMeter::Recorder
{
    void begin() { began = microseconds(); }
    void draw() { drawn = microseconds(); }
    void end()
    {
        // Read before locking, so that waiting for the mutex isn't counted as drawing.
        const qint64 now = microseconds();
        const QMutexLocker lock(&mutex);
        samples.append({now, (drawn - began) / 1000.0, (now - drawn) / 1000.0});
    }
    QList<FrameSample> latest()
    {
        const qint64 oldest = microseconds() - remembered;
        const QMutexLocker lock(&mutex);
        // Old samples are dropped here, at each reading, which keeps the list short.
        samples.removeIf([oldest](const FrameSample &sample) { return sample.end < oldest; });
        return samples;
    }

    qint64 began = 0;
    qint64 drawn = 0;
    QMutex mutex;
    QList<FrameSample> samples;
};

FrameMeter::FrameMeter(QQuickItem *parent) : QQuickItem(parent)
{
    m_measuring.startRepeating(500ms, [this] { measure(); });
}

FrameMeter::~FrameMeter()
{
    leave();
    // The filter rules hold for the whole program and would outlive the meter.
    if (m_isLogging)
        toggleFrameLog();
}

void FrameMeter::itemChange(ItemChange change, const ItemChangeData &data)
{
    if (change == ItemSceneChange) {
        leave();
        if (data.window)
            watch(data.window);
    }
    QQuickItem::itemChange(change, data);
}

void FrameMeter::watch(QQuickWindow *window)
{
    // A new recorder for each window keeps the samples of two windows apart.
    m_recorder = std::make_shared<Recorder>();
    const auto on = [&](void (QQuickWindow::*signal)(), void (Recorder::*note)()) {
        // A direct connection runs the note on the thread that emits the signal, at that moment;
        // queued, the times would be wrong. The lambda shares the recorder, so a call under way
        // stays valid when the meter goes. As the window is the context, leave() has to disconnect
        // explicitly.
        m_connections.append(connect(window, signal, window, [recorder = m_recorder, note] { (*recorder.*note)(); }, Qt::DirectConnection));
    };
    on(&QQuickWindow::beforeSynchronizing, &Recorder::begin);
    on(&QQuickWindow::beforeRendering, &Recorder::draw);
    on(&QQuickWindow::afterRendering, &Recorder::end);
    measure();
}

void FrameMeter::leave()
{
    for (const QMetaObject::Connection &connection : std::as_const(m_connections))
        disconnect(connection);
    m_connections.clear();
}

void FrameMeter::measure()
{
    if (!m_recorder || !window())
        return;
    // Without a screen 0 is passed, and the figures assume 60 Hz.
    QList<FrameLine> lines = FrameFigures::of(m_recorder->latest(), window()->screen() ? window()->screen()->refreshRate() : 0).lines();
    lines << memoryLine(residentMemory()) << tickersLine(scene::runningAnimations());
    // Unchanged lines aren't announced, so a still window doesn't make QML update its text.
    if (lines == m_lines)
        return;
    m_lines = lines;
    emit changed();
}

QVariantList FrameMeter::lines() const
{
    QVariantList lines;
    for (const FrameLine &line : m_lines)
        lines.append(QVariant::fromValue(line));
    return lines;
}

void FrameMeter::tellTickers() const
{
    qInfo("PERF ticking tickers (%d): their names are hidden", scene::runningAnimations());
}

void FrameMeter::clearPictures() const
{
    SharedPicture::forgetUnused();
    qInfo("PERF image caches cleared");
}

void FrameMeter::toggleFrameLog()
{
    m_isLogging = !m_isLogging;
    // An empty string takes back the rule set before.
    QLoggingCategory::setFilterRules(m_isLogging ? QStringLiteral("qt.scenegraph.time.renderloop=true") : QString());
    qInfo("PERF frame log: %s", m_isLogging ? "ON" : "OFF");
}
