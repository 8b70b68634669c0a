#pragma once

#include "utils/clock.h"
#include "widgets/engine/engine_object.h"

#include <QEvent>
#include <QHash>
#include <QPointF>
#include <QSizeF>

#include <optional>

class QPointerEvent;

// Where the pointer last went down in the window: opening transitions grow out of that point, and what comes to light
// under a pointer that has not moved since wasn't sought. Nor was it pressed: once something has opened, closed or made way,
// nothing gets a press that only repeats the last one.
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
    Q_INVOKABLE void expire() { m_isExpired = true; }       // something else may lie there from now on

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    struct Moment
    {
        milliseconds time{0};
        quint64 stamp = 0;                  // the desktop's time: a busy program hears of presses late
    };
    struct Press
    {
        QPointF position;
        int button = 0;
        Moment moment;
        Moment begin;                       // of the last press that counted
        int keys = 0;                       // pressed until then: who has used one since means this press, too
        bool isDropped = false;             // with all that follows until the pointer is up again
    };
    void notePress(const QPointerEvent &event);

    std::optional<QPointF> m_position;
    QHash<QEvent::Type, Press> m_presses;   // a pen presses twice: by itself and as a mouse
    int m_keys = 0;
    bool m_isExpired = false;
};
