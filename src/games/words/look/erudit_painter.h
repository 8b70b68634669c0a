#pragma once

#include "games/words/rules/erudit_layout.h"
#include "games/words/rules/erudit_scene.h"

#include <QQuickPaintedItem>

class EruditColors;

// The board with its premium squares and the tiles that have been played. It is painted again only when one of these has
// changed.
class EruditPainter : public QQuickPaintedItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(EruditScene scene READ scene WRITE setScene)
    Q_PROPERTY(qreal cell READ cell WRITE setCell)
    Q_PROPERTY(bool isDark READ isDark WRITE setDark)
    Q_PROPERTY(qreal zoom READ zoom WRITE setZoom)              // at which it shall be sharp
    Q_PROPERTY(int margin READ margin NOTIFY resized)           // around the cells: the score may reach beyond them

public:
    explicit EruditPainter(QQuickItem *parent = nullptr);

    const EruditScene &scene() const { return m_scene; }
    void setScene(const EruditScene &scene);
    qreal cell() const { return m_layout.cell; }
    void setCell(qreal cell);
    bool isDark() const { return m_isDark; }
    void setDark(bool isDark);
    qreal zoom() const { return m_zoom; }
    void setZoom(qreal zoom);
    int margin() const { return int(0.15 * m_layout.cell) + 1; }

    void paint(QPainter *painter) override;

signals:
    void resized();

private:
    void resize();
    void drawCell(QPainter &painter, const EruditColors &colors, EruditCell cell) const;
    void drawTile(QPainter &painter, const EruditColors &colors, const EruditTile &tile) const;
    void drawScore(QPainter &painter, const EruditColors &colors) const;

    EruditScene m_scene;
    EruditLayout m_layout;
    bool m_isDark = false;
    qreal m_zoom = 1;
};
