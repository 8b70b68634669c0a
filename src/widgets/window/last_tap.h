#pragma once

#include "utils/clock.h"
#include "widgets/engine/engine_object.h"

#include <QEvent>
#include <QHash>
#include <QPointF>
#include <QPointer>
#include <QQuickItem>
#include <QSizeF>
#include <QVariant>

#include <optional>

class QPointerEvent;

// Where the pointer last went down in the window: opening transitions grow out of that point, and what comes to light
// under a pointer that has not moved since wasn't sought. Nor was it pressed: a press that only repeats the last one counts
// where the same thing still lies and would do the same, and nothing else gets it.
class LastTap : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    explicit LastTap(QObject *parent) : QObject(parent) {}
    static LastTap *create(QQmlEngine *engine, QJSEngine *) { return engineObject<LastTap>(engine); }

    void watch(QQuickWindow &window);

    // The point relative to a box of the window's kind: -1 left or top, 0 centre, 1 right or bottom.
    Q_INVOKABLE QPointF alignmentIn(const QSizeF &size) const;
    Q_INVOKABLE bool isAt(const QPointF &point) const;      // of the window

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    struct Moment
    {
        milliseconds time{0};
        quint64 stamp = 0;                  // the desktop's time: a busy program hears of presses late
    };
    struct Target
    {
        Target() = default;
        Target(const QPointerEvent &press, const QPointF &point, const QQuickWindow &window);
        bool operator==(const Target &) const = default;

        QPointer<QQuickItem> item;
        QVariant meaning;                   // its pressMeaning, if it has one: what a press does now
    };
    struct Press                            // the last one that counted
    {
        QPointF position;
        int button = -1;
        Moment moment;
        int keys = 0;                       // pressed until then: who has used one since means the next press, too
        Target target;                      // what it was meant for
        Moment latest;                      // of the presses there, whether they counted or not
        bool hasDropped = false;            // one of them
        bool isDropped = false;             // the latest, with all that follows until the pointer is up again
    };
    void notePress(const QPointerEvent &event, const QQuickWindow &window);

    std::optional<QPointF> m_position;
    QHash<QEvent::Type, Press> m_presses;   // a pen presses twice: by itself and as a mouse
    int m_keys = 0;
};
