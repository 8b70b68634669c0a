#pragma once

#include <QObject>
#include <QPointer>
#include <QQuickItem>

// Whether an item of a page can be seen: it isn't scrolled away, nothing that fills the window lies over it, the window is on the
// screen, and nothing is locked.
class Sight : public QObject
{
    Q_OBJECT
public:
    Sight(QQuickItem &item, double least) : m_item(item), m_least(least) {}         // so much of the item, else it isn't seen

    void begin();                           // once the item is complete
    bool isSeen() const { return m_isSeen; }

signals:
    void looked();                          // with each frame, too: it may lie elsewhere

private:
    void watch(QQuickWindow *window);
    void look();

    QQuickItem &m_item;
    const double m_least;
    bool m_isSeen = false;
};
