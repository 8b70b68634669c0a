/*
 * Draws an icon as a band along the inside of its filled shape. The first paint of a name makes
 * its path on a grid of 24 and keeps it; later ones only scale and fill it, so size and colour
 * need no new path.
 */
#include "outlined_icon.h"

#include "icon_font.h"

#include <QPainter>
#include <QPainterPath>
#include <QRawFont>

namespace {

// As strong as the lines of the icons that the set has outlined, on its grid of 24.
QPainterPath outlineOf(const QString &name)
{
    QFont font(QStringLiteral("Kolta Pictures"));
    font.setPixelSize(24);
    const QRawFont glyphs = QRawFont::fromFont(font);
    const QList<quint32> glyph = glyphs.glyphIndexesForString(IconFont::glyph(name));
    if (glyph.isEmpty())
        return {};
    // A glyph's path has its baseline at 0; the ascent brings it down into the grid. Overlapping
    // parts are merged, or their inner edges would be stroked too.
    const QPainterPath filled = glyphs.pathForGlyph(glyph.first()).translated(0, glyphs.ascent()).simplified();
    QPainterPathStroker line;
    // The stroke lies half outside the shape, so 2 of the 4 are left inside.
    line.setWidth(4);
    line.setJoinStyle(Qt::MiterJoin);
    return filled.intersected(line.createStroke(filled));
}

} // namespace

OutlinedIcon::OutlinedIcon(QQuickItem *parent) : QQuickPaintedItem(parent)
{
    setSize(24);
    setAntialiasing(true);
}

void OutlinedIcon::setName(const QString &name)
{
    if (std::exchange(m_name, name) == name)
        return;
    emit nameChanged();
    update();
}

void OutlinedIcon::setSize(qreal size)
{
    QQuickPaintedItem::setSize({size, size});
    emit sizeChanged();
}

void OutlinedIcon::setColor(const QColor &color)
{
    if (std::exchange(m_color, color) == color)
        return;
    emit colorChanged();
    update();
}

void OutlinedIcon::paint(QPainter *painter)
{
    thread_local QHash<QString, QPainterPath> outlines;     // each window draws on its own
    if (m_name.isEmpty())
        return;
    auto outline = outlines.find(m_name);
    if (outline == outlines.end())
        outline = outlines.insert(m_name, outlineOf(m_name));
    painter->scale(width() / 24, height() / 24);
    painter->fillPath(*outline, m_color);
}
