#include "level_bars.h"

#include "stroke.h"

void LevelBars::setLevels(const QList<qreal> &levels)
{
    set(m_levels, levels, &LevelBars::changed);
    const QList<QRectF> widest = bars(levels, {10000, 0});
    setImplicitWidth(widest.isEmpty() ? 0 : widest.last().right() - widest.first().left());
}

QList<QRectF> LevelBars::bars(const QList<qreal> &levels, QSizeF size)
{
    constexpr qsizetype most = 48;
    constexpr qreal width = 2;
    const qsizetype count = std::min(levels.size(), most);
    const qreal gap = count > 1 ? std::clamp((size.width() - count * width) / qreal(count - 1), 1.0, 4.0) : 4;
    const qreal left = (size.width() - count * width - (count - 1) * gap) / 2;
    QList<QRectF> bars;
    for (qsizetype i = 0; i < count; ++i) {
        const qreal level = std::clamp(levels[i * levels.size() / count], 0.05, 1.0), height = level * (size.height() - 2) + 2;
        bars.append({left + i * (width + gap), (size.height() - height) / 2, width, height});
    }
    return bars;
}

void LevelBars::paint(ColorMesh &mesh) const
{
    const QList<QRectF> bars = LevelBars::bars(m_levels, size());
    const qsizetype played = std::clamp(qsizetype(m_progress * bars.size()), qsizetype(0), bars.size());
    for (qsizetype i = 0; i < bars.size(); ++i) {
        const QRectF &bar = bars[i];
        const qreal radius = bar.width() / 2, x = bar.center().x();
        stroke::line(mesh, {x, bar.top() + radius}, {x, bar.bottom() - radius}, bar.width(), i < played ? m_playedColor : m_color);
    }
}
