#pragma once

#include "photo_mark.h"

#include <QPainterPath>

// Where an eraser went.
struct Rubbing
{
    QRectF area() const;

    QPainterPath path;
    qreal width = 0;
};

// What an eraser takes parts of.
class RubbedMark : public PhotoMark
{
public:
    // Itself without that; null when the eraser doesn't touch it.
    PhotoMarkPtr without(const std::shared_ptr<const Rubbing> &rubbing) const;

    QRectF changeFrom(const PhotoMark &earlier) const override;
    void paint(QPainter &painter, const QImage &ground, const QRect &part) const final;

protected:
    virtual std::shared_ptr<RubbedMark> copy() const = 0;
    virtual QRectF shapeChangeFrom(const PhotoMark &earlier) const = 0;
    // `origin`: where in the ground the painter's picture begins.
    virtual void draw(QPainter &painter, const QImage &ground, const QRect &part, QPoint origin) const = 0;

private:
    QList<std::shared_ptr<const Rubbing>> m_rubbings;
};

// A line, an outline or a filled shape.
class Stroke : public RubbedMark
{
public:
    Stroke(const QPainterPath &path, const QPen &pen, const QBrush &fill = {}) : m_path(path), m_pen(pen), m_fill(fill) {}

    QRectF area() const override;

protected:
    std::shared_ptr<RubbedMark> copy() const override { return std::make_shared<Stroke>(*this); }
    QRectF shapeChangeFrom(const PhotoMark &earlier) const override;
    void draw(QPainter &painter, const QImage &, const QRect &, QPoint) const override;

private:
    QPainterPath m_path;
    QPen m_pen;
    QBrush m_fill;
};

// A part of the photo that nobody is to make out.
class HiddenPart : public RubbedMark
{
public:
    enum Way { InCells, Softened };

    // `grain`: as fine as what can still be told apart.
    HiddenPart(const QRectF &area, Way way, qreal grain) : m_area(area), m_way(way), m_grain(grain) {}

    QRectF area() const override { return m_area; }
    bool isOfGround() const override { return true; }

protected:
    std::shared_ptr<RubbedMark> copy() const override { return std::make_shared<HiddenPart>(*this); }
    QRectF shapeChangeFrom(const PhotoMark &earlier) const override;
    void draw(QPainter &painter, const QImage &ground, const QRect &, QPoint origin) const override;

private:
    QRectF m_area;
    Way m_way;
    qreal m_grain;
};
