#pragma once

#include <QQuickPaintedItem>

// The lines of the sheet on which the moves are written down, with a column for each player.
class MovesPaperPainter : public QQuickPaintedItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool isDark MEMBER m_isDark NOTIFY changed)
    Q_PROPERTY(int columns MEMBER m_columns NOTIFY changed)

public:
    explicit MovesPaperPainter(QQuickItem *parent = nullptr);

    void paint(QPainter *painter) override;

signals:
    void changed();

private:
    bool m_isDark = false;
    int m_columns = 1;
};
