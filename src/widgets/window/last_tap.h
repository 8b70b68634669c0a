#pragma once

#include "widgets/engine/engine_object.h"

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

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    std::optional<QPointF> m_position;
};
