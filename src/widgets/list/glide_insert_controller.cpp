/*
 * Brings new rows in from below by running the list back to its end. Rows announced with arm()
 * wait for the next layout, which takes their count and answers with onCorrectionApplied() or
 * onSkippedInLayout(). A correction starts a glide or lengthens the running one. If the glide is
 * released away from the end, a few delayed tries bring the list home.
 */
#include "glide_insert_controller.h"

#include "endless_list.h"
#include "theme/motion.h"

using namespace std::chrono_literals;

static constexpr qreal home = 2;            // as near to the newest end counts as there

void GlideInsertController::arm(int count, const QList<qint64> &ids)
{
    if (count <= 0)
        return;
    m_pendingCount += count;
    m_pendingIds += ids;
}

void GlideInsertController::disarm()
{
    if (takePending() > 0)
        notifySkipped();
}

void GlideInsertController::onSkippedInLayout()
{
    // Queued, so that the handler doesn't run in the middle of a layout.
    if (!m_pendingIds.isEmpty())
        QMetaObject::invokeMethod(&m_list, [this] { notifySkipped(); }, Qt::QueuedConnection);
}

void GlideInsertController::notifySkipped()
{
    const QList<qint64> ids = std::exchange(m_pendingIds, {});
    if (!ids.isEmpty() && onSkipped)
        onSkipped(ids);
}

void GlideInsertController::onCorrectionApplied(qreal distance)
{
    m_pendingIds.clear();
    m_isGliding = true;
    if (m_simulation) {
        // The running glide takes the new distance in, without a restart.
        m_simulation->add(distance);
        m_glideStartOffset = m_list.offset();
        return;
    }
    // Starts once the layout is through; a newer generation makes a waiting start void.
    QMetaObject::invokeMethod(&m_list, [this, generation = ++m_generation] { start(generation); }, Qt::QueuedConnection);
}

void GlideInsertController::start(quint64 generation)
{
    if (generation != m_generation)
        return;
    m_glideStartOffset = m_list.offset();
    m_simulation = std::make_shared<GlideSimulation>(m_glideStartOffset);
    ListMotion glide{[simulation = m_simulation](qreal time) { return simulation->x(time); },
                     [simulation = m_simulation](qreal time) { return simulation->isDone(time); }, ListMotion::Goal::End};
    m_list.run(std::move(glide), [this, generation] { onReleased(generation); });
}

void GlideInsertController::onReleased(quint64 generation)
{
    if (generation != m_generation)
        return;
    m_simulation.reset();
    // Cleared before the polish, as the layout lets a gliding list lie beyond its bounds.
    m_isGliding = false;
    m_list.polish();                        // within its bounds again
    if (m_list.offset() > home)
        retryGlideHome(generation, 0);
}

void GlideInsertController::retryGlideHome(quint64 generation, int attempt)
{
    constexpr int attempts = 12;
    constexpr qreal movedAway = 48;
    if (attempt >= attempts)
        return;
    m_retry.start(160ms, [=, this] {
        const auto isNeeded = [=, this] { return generation == m_generation && m_list.offset() > home; };
        if (!isNeeded())
            return;
        if (m_list.isPointerDown() || m_list.isMoving()) {
            retryGlideHome(generation, attempt + 1);
            return;
        }
        // Whoever has scrolled more than 48 beyond the glide's start is reading older rows and is
        // left there.
        if (m_list.offset() > m_glideStartOffset + movedAway)
            return;
        m_list.animateTo(0, Motion::ms(230), QEasingCurve::OutCubic, [=, this] {
            // Also called when something interrupts the animation, hence the new check.
            if (isNeeded())
                retryGlideHome(generation, attempt + 1);
        });
    });
}
