#pragma once

#include <QList>

// So many small animations move at once, whatever the window holds; the others stand still until one of these goes.
class MovingPlaces
{
public:
    class View
    {
    public:
        virtual ~View() = default;
        virtual bool isYieldable() const = 0;           // to views that are not
        virtual void setMoving(bool isMoving) = 0;
    };

    static constexpr qsizetype mostMoving = 96;

    void claim(View &view);                             // when it appears
    void release(View &view);                           // when it goes

private:
    void start(View &view);

    QList<View *> m_moving;                             // in the order in which they got their place
    QList<View *> m_waiting;                            // since when they wait
};
