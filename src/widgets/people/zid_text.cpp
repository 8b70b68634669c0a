#include "zid_text.h"

#include <QFontMetricsF>
#include <QGuiApplication>
#include <QPainter>

#include <array>
#include <cmath>

namespace {
struct RankLook
{
    std::array<QRgb, 5> gradient;       // left to right
    int weight;
};
constexpr RankLook gold{{0xFF8B6914, 0xFFD4A843, 0xFFF0D070, 0xFFD4A843, 0xFF8B6914}, 700};
constexpr RankLook silver{{0xFF5A6A7A, 0xFF98A8B8, 0xFFCDD5DC, 0xFF98A8B8, 0xFF5A6A7A}, 600};

const RankLook *lookOf(const QString &zid)      // none for a regular one
{
    switch (getZidTier(zid)) {
    case ZidTier::gold: return &gold;
    case ZidTier::silver: return &silver;
    case ZidTier::regular: break;
    }
    return nullptr;
}
}

ZidText::ZidText(QQuickItem *parent) : QQuickPaintedItem(parent)
{
    setAntialiasing(true);
    connect(this, &ZidText::changed, this, &ZidText::measure);
}

QColor ZidText::rankColor() const
{
    return zidTierColor(getZidTier(m_zid), m_regularColor);
}

qreal ZidText::ascent() const
{
    return QFontMetricsF(font()).ascent();
}

void ZidText::paint(QPainter *painter)
{
    painter->setFont(font());
    if (const RankLook *look = lookOf(m_zid)) {
        QLinearGradient gradient(0, 0, width(), 0);
        for (size_t i = 0; i < look->gradient.size(); ++i)
            gradient.setColorAt(qreal(i) / (look->gradient.size() - 1), QColor(look->gradient[i]));
        painter->setPen(QPen(QBrush(gradient), 0));
    } else {
        painter->setPen(m_regularColor);
    }
    painter->drawText(QPointF(0, ascent()), m_zid);
}

QFont ZidText::font() const
{
    QFont font = QGuiApplication::font();
    font.setPixelSize(std::max(1, qRound(m_size)));
    if (const RankLook *look = lookOf(m_zid))
        font.setWeight(QFont::Weight(look->weight));
    return font;
}

void ZidText::measure()
{
    const QFontMetricsF metrics(font());
    setImplicitSize(std::ceil(metrics.horizontalAdvance(m_zid)), std::ceil(metrics.height()));
    update();
}
