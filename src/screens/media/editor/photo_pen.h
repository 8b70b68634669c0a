#pragma once

#include "pen_shape.h"
#include "photo_tool.h"
#include "rubbed_mark.h"

// Draws on the photo. The arrow keys lead it, too, and Space presses it down.
class PhotoPen : public PhotoTool
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(PenShape::Shape shape READ shape WRITE setShape NOTIFY styleChanged)
    Q_PROPERTY(QColor color MEMBER m_color NOTIFY styleChanged)
    Q_PROPERTY(qreal width MEMBER m_width NOTIFY styleChanged)         // on the screen
    Q_PROPERTY(qreal opacity MEMBER m_opacity NOTIFY styleChanged)
    Q_PROPERTY(bool isFilled MEMBER m_isFilled NOTIFY styleChanged)
    Q_PROPERTY(bool canBeFilled READ canBeFilled NOTIFY styleChanged)
    Q_PROPERTY(QPointF place MEMBER m_place NOTIFY placeChanged)        // of the tip

public:
    using PhotoTool::PhotoTool;

    PenShape::Shape shape() const { return m_shape; }
    void setShape(PenShape::Shape shape);
    bool canBeFilled() const { return PenShape::canBeFilled(m_shape); }

    bool press(QPointF place) override;
    void move(QPointF place) override;
    void release() override;
    void hover(QPointF place) override;
    bool pressKey(int key, int modifiers) override;
    void settle() override;                     // a polygon is closed, a line ends
    bool abandon() override;

signals:
    void styleChanged();
    void placeChanged();

private:
    bool addCorner(QPointF place);
    void showPolygon(std::optional<QPointF> next);
    void rubOut();
    PhotoMarkPtr markTo(QPointF place) const;
    PhotoMarkPtr stroke(const QPainterPath &path, bool isOpen = false) const;
    void add(const PhotoMarkPtr &mark);

    PenShape::Shape m_shape = PenShape::Brush;
    QColor m_color;
    qreal m_width = 8;
    qreal m_opacity = 1;
    bool m_isFilled = false;
    QPointF m_place;
    bool m_isDown = false;
    PhotoEdit m_before;                         // what it is drawn on
    QPointF m_start;                            // from here on: in the photo
    QPointF m_last;
    QPainterPath m_path;
    QPolygonF m_corners;
};
