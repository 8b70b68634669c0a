#pragma once

#include "notebook_palette.h"

#include <QHash>
#include <QQuickItem>

class QPainter;

// A page of the notebook with a grid of cells on it, which can be looked at more closely. It is drawn anew at each
// zoom, so its strokes stay sharp, and then in pieces: all processors draw them at once, and moving it draws only those
// that come into view.
class NotebookBoard : public QQuickItem
{
    Q_OBJECT
    QML_ANONYMOUS
    Q_PROPERTY(bool isDark MEMBER m_isDark NOTIFY changed)
    Q_PROPERTY(qreal maximumZoom MEMBER m_maximumZoom)
    Q_PROPERTY(qreal zoom READ zoom NOTIFY changed)
    Q_PROPERTY(QRectF cursorRect READ cursorRect NOTIFY cursorMoved)        // the cell where the keyboard is

public:
    explicit NotebookBoard(QQuickItem *parent = nullptr);

    qreal zoom() const { return m_zoom; }
    QRectF cursorRect() const { return rectOf(m_cursor); }
    QRectF rectOf(QPoint cell) const;                       // in the item

    Q_INVOKABLE void zoomBy(qreal factor, QPointF around);
    Q_INVOKABLE void panBy(QPointF distance);
    Q_INVOKABLE void moveCursor(int columns, int rows);
    Q_INVOKABLE void tap(QPointF point);                    // nothing beside the cells

    void paint(QPainter &painter) const;                    // the whole page, as large as it is shown

signals:
    void changed();                                         // what is drawn, not where it lies
    void cursorMoved();
    void tapped(QPoint cell);                               // counted as it is shown

protected:
    struct Grid                                             // before any zoom
    {
        QPointF origin;
        qreal cell = 1;
        QSize size{0, 0};
    };

    virtual Grid grid() const = 0;
    virtual void draw(QPainter &painter, const NotebookPalette &palette) const = 0;     // on any thread

    QPoint cellAt(QPointF point) const;
    void geometryChange(const QRectF &now, const QRectF &before) override;
    void itemChange(ItemChange change, const ItemChangeData &value) override;
    void updatePolish() override;

private:
    class Piece;

    void show(qreal zoom, QPointF pan);

    bool m_isDark = false;
    qreal m_maximumZoom = 1;
    qreal m_zoom = 1;
    QPointF m_pan;
    QPoint m_cursor;
    QQuickItem *m_page;
    QHash<QPoint, Piece *> m_pieces;                        // by column and row
    bool m_isOutdated = true;
};
