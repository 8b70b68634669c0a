#include "rounded_picture.h"

#include <QPainter>

QImage withRoundCorners(const QImage &picture, const QSize &wanted, qreal roundness)
{
    const QSize size = wanted.isEmpty() ? picture.size() : wanted;
    const QImage covering = picture.scaled(size, Qt::KeepAspectRatioByExpanding, Qt::SmoothTransformation);
    QImage rounded(size, QImage::Format_ARGB32_Premultiplied);
    rounded.fill(Qt::transparent);
    QPainter painter(&rounded);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    QBrush brush(covering);
    brush.setTransform(QTransform::fromTranslate((size.width() - covering.width()) / 2, (size.height() - covering.height()) / 2));
    painter.setBrush(brush);
    painter.drawRoundedRect(rounded.rect(), 100 * roundness, 100 * roundness, Qt::RelativeSize);
    return rounded;
}
