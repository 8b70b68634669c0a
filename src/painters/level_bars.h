#pragma once

#include "mesh_item.h"

// How loud a recording was, in at most 48 bars. Those that were played have a colour of their own. They fill its implicit
// width; in a wider place they stand in the middle.
class LevelBars : public MeshItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QList<qreal> levels MEMBER m_levels WRITE setLevels NOTIFY changed)      // 0 to 1
    Q_PROPERTY(qreal progress MEMBER m_progress WRITE setProgress NOTIFY changed)       // 0 to 1
    Q_PROPERTY(QColor playedColor MEMBER m_playedColor WRITE setPlayedColor NOTIFY changed)
    Q_PROPERTY(QColor color MEMBER m_color WRITE setColor NOTIFY changed)

public:
    using MeshItem::MeshItem;

    void setLevels(const QList<qreal> &levels);
    void setProgress(qreal progress) { set(m_progress, progress, &LevelBars::changed); }
    void setPlayedColor(const QColor &color) { set(m_playedColor, color, &LevelBars::changed); }
    void setColor(const QColor &color) { set(m_color, color, &LevelBars::changed); }

    static QList<QRectF> bars(const QList<qreal> &levels, QSizeF size);

signals:
    void changed();

protected:
    void paint(ColorMesh &mesh) const override;

private:
    QList<qreal> m_levels;
    qreal m_progress = 1;
    QColor m_playedColor;
    QColor m_color;
};
