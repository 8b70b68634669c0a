#pragma once

#include "photo_tool.h"

// Chooses the part of the photo that is kept, and turns it.
class PhotoCrop : public PhotoTool
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QRectF frame READ frame NOTIFY frameChanged)             // around that part, in the view
    Q_PROPERTY(int ratio READ ratio WRITE setRatio NOTIFY ratioChanged) // a place in ratioNames
    Q_PROPERTY(QStringList ratioNames READ ratioNames CONSTANT)
    Q_PROPERTY(int cursorShape MEMBER m_cursorShape NOTIFY cursorChanged)

public:
    explicit PhotoCrop(QObject *parent = nullptr);

    enum Ratio { Free, Original, Square, Landscape, Portrait };     // and further ones
    Q_ENUM(Ratio)

    QRectF frame() const;
    int ratio() const { return m_ratio; }
    void setRatio(int ratio);
    static QStringList ratioNames();
    Q_INVOKABLE void checkRatio();              // none is chosen when the part has lost it
    Q_INVOKABLE void turn(int quarters);        // to the right
    Q_INVOKABLE void mirror();
    Q_INVOKABLE void reset();

    bool press(QPointF place) override;
    void move(QPointF place) override;
    void release() override;
    void hover(QPointF place) override;
    bool pressKey(int key, int modifiers) override;     // the arrows move the frame, with Ctrl its lower right corner

signals:
    void frameChanged();
    void ratioChanged();
    void cursorChanged();

private:
    void watch();
    qreal proportion() const;                   // of width to height; 0 = any
    QTransform standing() const;                // from the photo as it lies to the whole photo as it stands
    QRectF part() const;                        // that is kept, of the whole photo as it stands
    void show(const QRectF &part);
    void fit();                                 // the part into the ratio
    Qt::Edges edgesAt(QPointF place) const;

    int m_ratio = Free;
    int m_cursorShape = Qt::ArrowCursor;
    bool m_isHeld = false;
    Qt::Edges m_held;                           // none = the frame as a whole
    QPointF m_pressed;
    QRectF m_before;
};

// A frame of which some edges, or all of it, were moved. It stays within the bounds and keeps its proportion, if it has one.
QRectF draggedFrame(const QRectF &frame, Qt::Edges edges, QPointF by, const QRectF &bounds, qreal proportion, qreal leastSide);
