#pragma once

#include <QQmlEngine>

// How a page answers when it is let go after a drag to the right. `part` is the part of its width by which it has moved.
class Swipe : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    Q_INVOKABLE static bool closes(qreal part, qreal velocity);     // pixels a second, to the right
    Q_INVOKABLE static int closingTime(qreal part, int longest);    // ms for the rest of the way
    Q_INVOKABLE static int returnTime(qreal part);                  // ms for the way back
};
