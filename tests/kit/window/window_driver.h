#pragma once

#include "kit/waiting.h"
#include "window_time.h"

#include <QQuickItem>
#include <QQuickWindow>
#include <QTest>

void keepPicture(const QImage &image, const QString &name);     // as build/pictures/<name>.png

// Uses a window like a person: items are found by their objectName, once they can be seen.
class WindowDriver
{
public:
    explicit WindowDriver(QQuickWindow &window);                // waits for its first frame

    QQuickItem *find(const QString &objectName) const;          // null when none is to be seen
    QQuickItem &item(const QString &objectName) const;          // waits for it; fails when it does not come
    QPointF placeOf(const QString &objectName) const;           // its middle, once it stands still

    void click(const QString &objectName, Qt::MouseButton button = Qt::LeftButton);
    void clickAt(QPointF position, Qt::MouseButton button = Qt::LeftButton);
    void clickAgainAt(QPointF position);                        // at once, as in a double click
    void turnWheel(QPointF position, int notches);              // away from the hand
    void type(const QString &text);
    void press(Qt::Key key, Qt::KeyboardModifiers modifiers = Qt::NoModifier);

    // What the window shows now, also kept.
    QImage picture(const QString &name);

private:
    QQuickWindow &m_window;
};
