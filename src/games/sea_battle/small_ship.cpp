/*
 * Paints a hatched hull of m_length cells in a hand-drawn stroke, and keeps the item's implicit
 * size in step with that length.
 */
#include "small_ship.h"

#include "games/notebook/notebook_style.h"

#include <QPainter>

namespace {
constexpr qreal cell = 14;
constexpr qreal margin = 2;                 // for the wobble
}

SmallShip::SmallShip(QQuickItem *parent) : QQuickPaintedItem(parent)
{
    setAntialiasing(true);
    connect(this, &SmallShip::changed, this, [this] {
        // A length of 3 asks for 3 * 14 + 2 * 2 = 46 by 18.
        setImplicitSize(m_length * cell + 2 * margin, cell + 2 * margin);
        update();
    });
}

void SmallShip::paint(QPainter *painter)
{
    const QRectF hull(margin, margin, m_length * cell, cell);
    painter->strokePath(notebook::wobblyRect(hull, m_length * 17, 0.7), notebook::stroke(m_color, 1.6));
    notebook::hatchRect(*painter, hull, notebook::stroke(m_color, 0.9), m_length * 31, 4);
}
