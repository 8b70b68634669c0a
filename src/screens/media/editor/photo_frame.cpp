#include "photo_frame.h"

QSize PhotoFrame::size() const
{
    return quarters % 2 ? part.size().transposed() : part.size();
}

QTransform PhotoFrame::onto(QSizeF picture) const
{
    const QSizeF standing = size();
    QTransform way;                             // its last step comes first
    way.translate(picture.width() / 2, picture.height() / 2);
    way.scale(picture.width() / standing.width(), picture.height() / standing.height());
    way.rotate(90 * quarters);
    way.scale(isMirrored ? -1 : 1, 1);
    const QPointF center = QRectF(part).center();
    return way.translate(-center.x(), -center.y());
}

void PhotoFrame::turn(int further)
{
    quarters = (quarters + further % 4 + 4) % 4;
}

void PhotoFrame::mirror()
{
    isMirrored = !isMirrored;
    quarters = (4 - quarters) % 4;
}

QSize boundedSize(QSize size, QSize bounds)
{
    if (size.width() <= bounds.width() && size.height() <= bounds.height())
        return size;
    return size.scaled(bounds, Qt::KeepAspectRatio).expandedTo({1, 1});
}
