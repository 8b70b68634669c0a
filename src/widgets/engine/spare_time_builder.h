#pragma once

#include <QQmlIncubationController>
#include <QQuickWindow>
#include <QTimer>

// Makes what a window needs later, such as the rows beyond a list's edge: a little after each frame, and more at once
// while none is drawn. Qt's own takes more of a frame than a busy one can spare.
class SpareTimeBuilder : public QObject, public QQmlIncubationController
{
public:
    SpareTimeBuilder();

    void serve(QQuickWindow &window);       // and all that its engine makes

protected:
    void incubatingObjectCountChanged(int count) override;

private:
    void beginFrame();
    void goOn();
    void build(int longest);

    bool m_isBuilding = false;
    bool m_isDue = false;
    bool m_hasHadShare = false;             // of this frame
    bool m_isStill = false;                 // no frame has come for a while
    QTimer m_waiting;                       // for the next one; by the machine's time, as it is the machine's that is shared
};
