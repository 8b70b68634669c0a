#pragma once

#include "glide_simulation.h"
#include "utils/timer.h"

#include <QList>

#include <memory>

class EndlessList;

// Lets new rows glide in from below the newest end: the layout that first holds them leaves everything where it was,
// and then the list runs back to its end.
class GlideInsertController
{
public:
    static constexpr int mostRows = 10;         // that glide together; more, as after a while out of sight, would race by

    explicit GlideInsertController(EndlessList &list) : m_list(list) {}

    std::function<void(const QList<qint64> &ids)> onSkipped;    // these rows did not glide

    void arm(int count, const QList<qint64> &ids);              // right before the model gets the rows
    void disarm();
    int pendingCount() const { return m_pendingCount; }
    bool isGliding() const { return m_isGliding; }
    bool isBusy() const { return m_pendingCount > 0 || m_isGliding; }

    // For the list's layout
    int takePending() { return std::exchange(m_pendingCount, 0); }
    void onCorrectionApplied(qreal distance);
    void onSkippedInLayout();

private:
    void notifySkipped();
    void start(quint64 generation);
    void onReleased(quint64 generation);
    void retryGlideHome(quint64 generation, int attempt);

    EndlessList &m_list;
    int m_pendingCount = 0;
    QList<qint64> m_pendingIds;
    bool m_isGliding = false;
    quint64 m_generation = 0;                                   // steps of an older glide do nothing
    qreal m_glideStartOffset = 0;
    std::shared_ptr<GlideSimulation> m_simulation;              // while it runs
    Timer m_retry;
};
