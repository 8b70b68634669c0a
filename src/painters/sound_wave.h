/*
 * Holds the wave, its progress and two colours as QML properties, and paints them as a mesh
 * whenever paint() is called.
 */
#pragma once

#include "mesh_item.h"

// How loud a sound is, above and below its middle; the part that was played is brighter.
class SoundWave : public MeshItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QList<qreal> wave MEMBER m_wave WRITE setWave NOTIFY changed)
    Q_PROPERTY(qreal progress MEMBER m_progress WRITE setProgress NOTIFY changed)       // 0 to 1
    Q_PROPERTY(QColor playedColor MEMBER m_playedColor WRITE setPlayedColor NOTIFY changed)
    Q_PROPERTY(QColor color MEMBER m_color WRITE setColor NOTIFY changed)

public:
    using MeshItem::MeshItem;

    void setWave(const QList<qreal> &wave) { set(m_wave, wave, &SoundWave::changed); }
    void setProgress(qreal progress) { set(m_progress, progress, &SoundWave::changed); }
    void setPlayedColor(const QColor &color) { set(m_playedColor, color, &SoundWave::changed); }
    void setColor(const QColor &color) { set(m_color, color, &SoundWave::changed); }

signals:
    void changed();

protected:
    void paint(ColorMesh &mesh) const override;

private:
    // One height for each value of m_wave, from 0.08 to 1.
    QList<qreal> amplitudes() const;
    // Covers x from `from` to `to`; `edge` is the alpha that the outline would have at the item's
    // full half height.
    void paintPart(ColorMesh &mesh, const QList<qreal> &amplitudes, qreal from, qreal to, const QColor &color, qreal edge) const;

    QList<qreal> m_wave;
    // Kept as given; paint() limits it to 0 to 1.
    qreal m_progress = 0;
    QColor m_playedColor;
    QColor m_color;
};
