#pragma once

#include "utils/deferred.h"
#include "utils/timer.h"

#include <QObject>

// Whether a page is at rest: it has slid in, and its window hasn't come back just now. Until then a conversation takes
// in nothing new, so that the movement is smooth.
class PageRest : public QObject
{
    Q_OBJECT
public:
    using QObject::QObject;

    bool isResting() const { return m_settled.isReady() && !m_isBack; }
    Deferred<> settled() const { return m_settled; }

    void arm(bool isMoving);                    // the page's first frame has been shown
    void settle();                              // it has arrived
    void hold();                                // its window has come back
    void release();                             // and has been drawn

signals:
    void changed();

private:
    Deferred<> m_settled;
    Timer m_settling;
    bool m_isBack = false;
    Timer m_releasing;
};
