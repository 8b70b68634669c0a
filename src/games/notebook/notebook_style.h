#pragma once

#include "notebook_palette.h"

#include <QPainterPath>
#include <QPen>

class QPainter;

// Strokes that look drawn by hand. The wobble comes from the seed alone, so a board looks the same each time.
namespace notebook {

qreal jitter(qint64 seed, qint64 index, qreal amplitude);           // from -amplitude to amplitude
QPainterPath wobblyLine(QPointF from, QPointF to, qint64 seed, qreal amplitude);
QPainterPath wobblyRect(const QRectF &rect, qint64 seed, qreal amp = 1.3);

QPen stroke(const QColor &color, qreal width);                      // with round ends
QColor faded(QColor color, qreal opacity);
QRectF shrunk(const QRectF &rect, qreal margin);

bool isInView(const QPainter &painter, const QRectF &rect);         // or strokes around it are

void drawPaper(QPainter &painter, QSizeF size, const NotebookPalette &palette, qreal step);
void hatchRect(QPainter &painter, const QRectF &rect, const QPen &pen, qint64 seed, qreal spacing);
void drawHitCross(QPainter &painter, const QRectF &rect, qint64 seed, const QColor &color);
void drawWave(QPainter &painter, const QRectF &rect, qint64 seed, const QColor &color);
void drawLabel(QPainter &painter, const QString &text, QPointF centre, qreal size, const QColor &color);    // in italics

} // namespace notebook
