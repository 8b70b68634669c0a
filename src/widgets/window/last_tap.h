#pragma once

#include "utils/clock.h"
#include "widgets/engine/engine_object.h"

#include <QEvent>
#include <QPointF>
#include <QSizeF>

#include <optional>

// Where the pointer last went down in the window: opening transitions grow out of that point, and what comes to light
// under a pointer that has not moved since wasn't sought.
class LastTap : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    explicit LastTap(QObject *parent) : QObject(parent) {}
    static LastTap *create(QQmlEngine *engine, QJSEngine *) { return engineObject<LastTap>(engine); }

    void watch(QObject &window);

    // The point relative to a box of the window's kind: -1 left or top, 0 centre, 1 right or bottom.
    Q_INVOKABLE QPointF alignmentIn(const QSizeF &size) const;
    Q_INVOKABLE bool isAt(const QPointF &point) const;      // of the window
    Q_INVOKABLE bool isRepeated() const { return m_isRepeated; }        // it is the second half of a double click

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void noteRepetition(QEvent::Type type, const QPointF &position);

    std::optional<QPointF> m_position;
    QEvent::Type m_type = QEvent::None;     // a pen presses twice: by itself and as a mouse
    milliseconds m_time{0};
    bool m_isRepeated = false;
};
