/*
 * Keeps the look of a plate as QML properties and paints it from them. The setters pass their
 * field, the new value and one shared signal to set() of the base. A corner's radius is optional
 * and falls back to the common one when it is read, so painting and QML see the same value.
 * Painting is const and goes through private helpers that turn the fields into rings.
 */
#pragma once

#include "mesh_item.h"

// A plate with a radius for every corner, and if wanted a gradient from its top-left to its bottom-right corner,
// an edge and a soft shadow.
class RoundedBox : public MeshItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QColor color MEMBER m_color WRITE setColor NOTIFY changed)
    Q_PROPERTY(QColor endColor MEMBER m_endColor WRITE setEndColor NOTIFY changed)      // unset: no gradient
    Q_PROPERTY(qreal radius MEMBER m_radius WRITE setRadius NOTIFY changed)
    Q_PROPERTY(qreal topLeftRadius READ topLeftRadius WRITE setTopLeftRadius NOTIFY changed)       // else `radius`
    Q_PROPERTY(qreal topRightRadius READ topRightRadius WRITE setTopRightRadius NOTIFY changed)
    Q_PROPERTY(qreal bottomRightRadius READ bottomRightRadius WRITE setBottomRightRadius NOTIFY changed)
    Q_PROPERTY(qreal bottomLeftRadius READ bottomLeftRadius WRITE setBottomLeftRadius NOTIFY changed)
    Q_PROPERTY(QColor borderColor MEMBER m_borderColor WRITE setBorderColor NOTIFY changed)
    Q_PROPERTY(qreal borderWidth MEMBER m_borderWidth WRITE setBorderWidth NOTIFY changed)
    Q_PROPERTY(QColor shadowColor MEMBER m_shadowColor WRITE setShadowColor NOTIFY changed)
    Q_PROPERTY(qreal shadowBlur MEMBER m_shadowBlur WRITE setShadowBlur NOTIFY changed)
    Q_PROPERTY(qreal shadowOffset MEMBER m_shadowOffset WRITE setShadowOffset NOTIFY changed)      // downwards

public:
    using MeshItem::MeshItem;

    void setColor(const QColor &color) { set(m_color, color, &RoundedBox::changed); }
    void setEndColor(const QColor &color) { set(m_endColor, color, &RoundedBox::changed); }
    void setRadius(qreal radius) { set(m_radius, radius, &RoundedBox::changed); }
    // Gives the radius in effect, so a reader can't tell a corner that was set from one that
    // follows `radius`.
    qreal topLeftRadius() const { return cornerRadius(0); }
    qreal topRightRadius() const { return cornerRadius(1); }
    qreal bottomRightRadius() const { return cornerRadius(2); }
    qreal bottomLeftRadius() const { return cornerRadius(3); }
    // The braces make an optional that holds a value, so 0 counts as set: with a `radius` of 12
    // this corner becomes square and no longer follows later changes of `radius`.
    void setTopLeftRadius(qreal radius) { set(m_corners[0], {radius}, &RoundedBox::changed); }
    void setTopRightRadius(qreal radius) { set(m_corners[1], {radius}, &RoundedBox::changed); }
    void setBottomRightRadius(qreal radius) { set(m_corners[2], {radius}, &RoundedBox::changed); }
    void setBottomLeftRadius(qreal radius) { set(m_corners[3], {radius}, &RoundedBox::changed); }
    void setBorderColor(const QColor &color) { set(m_borderColor, color, &RoundedBox::changed); }
    void setBorderWidth(qreal width) { set(m_borderWidth, width, &RoundedBox::changed); }
    void setShadowColor(const QColor &color) { set(m_shadowColor, color, &RoundedBox::changed); }
    void setShadowBlur(qreal blur) { set(m_shadowBlur, blur, &RoundedBox::changed); }
    void setShadowOffset(qreal offset) { set(m_shadowOffset, offset, &RoundedBox::changed); }

signals:
    // One signal serves all properties. The corners need that, since setRadius() also changes what
    // the unset ones read.
    void changed();

protected:
    void paint(ColorMesh &mesh) const override;

private:
    struct Ring;
    // Corners count clockwise from the top left, the order that the tables in addRings() use too.
    // The value is not limited here; addRings() clamps it to half the shorter side.
    qreal cornerRadius(int corner) const { return m_corners[corner].value_or(m_radius); }
    // Expects the rings from the outermost to the innermost.
    void addRings(ColorMesh &mesh, QPointF shift, const std::vector<Ring> &rings) const;
    void paintShadow(ColorMesh &mesh) const;
    QColor fillAt(QPointF position) const;

    QColor m_color = Qt::transparent;
    // Starts out invalid, which fillAt() takes as no gradient; a transparent colour would be a
    // valid end to fade to.
    QColor m_endColor;
    qreal m_radius = 0;
    // An empty entry follows m_radius.
    std::array<std::optional<qreal>, 4> m_corners;
    QColor m_borderColor = Qt::transparent;
    // The edge is drawn only if this is above 0 and its colour is not fully transparent.
    qreal m_borderWidth = 0;
    QColor m_shadowColor = Qt::transparent;
    // Twice the sigma of the falloff, which reaches 2.5 sigma to either side of the edge: a blur
    // of 8 fades over 10 pixels outwards.
    qreal m_shadowBlur = 0;
    qreal m_shadowOffset = 0;
};
