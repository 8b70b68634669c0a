#include "photo_painter.h"

#include "photo_filters.h"
#include "photo_softness.h"
#include "platform/jpeg_file.h"
#include "platform/picture_file.h"
#include "screens/media/rounded_picture.h"

#include <QColorSpace>

#include <cmath>

namespace {

constexpr qint64 mostPixels = 24'000'000;       // held in memory; a larger photo is read smaller

// Answers whether it was made anew.
template<typename Step, typename Wish, typename Make>
bool renew(Step &step, bool isStale, const Wish &wish, const Make &make)
{
    if (!isStale && step.wish == wish)
        return false;
    step.wish = wish;
    step.picture = make();
    return true;
}

// Marks made of what lies below them are painted anew as a whole, and so is what they are made of.
QRect withWholeMarks(QRect part, const PhotoMarks &marks, const QTransform &way)
{
    for (bool hasGrown = !part.isEmpty(); hasGrown;) {
        hasGrown = false;
        for (const PhotoMarkPtr &mark : marks) {
            const QRect area = mark->isOfGround() ? way.mapRect(mark->area()).toAlignedRect() : QRect();
            if (!area.intersects(part) || part.contains(area))
                continue;
            part |= area;
            hasGrown = true;
        }
    }
    return part;
}

} // namespace

QSize PhotoPainter::open()
{
    const QMutexLocker lock(&m_mutex);
    const auto file = openPictureToSave(m_path);
    if (!file)
        return {};
    const qreal surplus = qreal(file->size().width()) * file->size().height() / mostPixels;
    if (surplus > 1)
        file->setScaledSize((file->size() / std::sqrt(surplus)).expandedTo({1, 1}));
    m_photo = onPaper(file->read()).convertToFormat(QImage::Format_RGB32);
    return m_photo.size();
}

bool PhotoPainter::paintGround(const PhotoEdit &edit)
{
    const PhotoFrame &frame = edit.frame;
    const QSize size = boundedSize(frame.size(), m_bounds);
    bool isNew = renew(m_part, false, frame.part, [&] {
        const QImage part = frame.part == m_photo.rect() ? m_photo : m_photo.copy(frame.part);
        const QSize lying = frame.quarters % 2 ? size.transposed() : size;
        return lying == part.size() ? part : part.scaled(lying, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    });
    isNew = renew(m_standing, isNew, frame, [&] {
        const QImage part = frame.isMirrored ? m_part.picture.mirrored(true, false) : m_part.picture;
        return frame.quarters ? part.transformed(QTransform().rotate(90 * frame.quarters)) : part;
    });
    const Colors colors{edit.tuning.colors().then(photo_filters::colors(edit.filter)), edit.tuning.amounts[PhotoTuning::Sharpness]};
    isNew = renew(m_colored, isNew, colors, [&] {
        QImage picture = m_standing.picture;
        colors.change.applyTo(picture);
        return colors.sharpness == 0 ? picture : sharpened(picture, colors.sharpness);
    });
    return renew(m_soft, isNew, edit.blur, [&] {
        const qreal scale = qreal(size.width()) / frame.size().width();
        return softened(m_colored.picture, edit.blur * 0.015 * scale * std::max(m_photo.width(), m_photo.height()));
    });
}

QRect PhotoPainter::Sheet::follow(const QImage &ground, QRect change, const PhotoMarks &next, const QTransform &way)
{
    const PhotoMarks before = std::exchange(marks, next);
    if (const QRectF moved = changeOf(marks, before); !moved.isEmpty())
        change |= way.mapRect(moved).toAlignedRect();
    change = withWholeMarks(withWholeMarks(change, before, way), marks, way) & ground.rect();
    if (marks.isEmpty() || picture.size() != ground.size())
        picture = ground;                       // shared, until something is drawn
    if (marks.isEmpty() || change.isEmpty())
        return change;
    QPainter painter(&picture);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing | QPainter::SmoothPixmapTransform);
    painter.setClipRect(change);
    painter.drawImage(change.topLeft(), ground, change);
    for (const PhotoMarkPtr &mark : marks) {
        if (!way.mapRect(mark->area()).toAlignedRect().intersects(change))
            continue;
        painter.save();
        painter.setTransform(way);
        mark->paint(painter, picture, change);
        painter.restore();
    }
    return change;
}

QRect PhotoPainter::follow(const PhotoEdit &edit)
{
    const bool isNew = paintGround(edit);
    const QTransform way = edit.frame.onto(ground().size());
    const QRect change = isNew ? ground().rect() : QRect();
    const qsizetype settled = std::max<qsizetype>(0, edit.marks.size() - 1);
    const QRect lowerChange = m_lower.follow(ground(), change, edit.marks.first(settled), way);
    return m_all.follow(m_lower.picture, lowerChange, edit.marks.mid(settled), way);
}

PaintedPhoto PhotoPainter::paint(const PhotoEdit &edit, int halvings)
{
    const QMutexLocker lock(&m_mutex);
    const QRect change = follow(edit);
    PaintedPhoto painted{.frame = edit.frame, .size = ground().size()};
    painted.isWhole = edit.frame != m_paintedFrame || halvings != m_paintedHalvings;
    m_paintedFrame = edit.frame;
    m_paintedHalvings = halvings;
    painted.tiles = tilesOf(m_all.picture, painted.isWhole ? m_all.picture.rect() : change, halvings);
    return painted;
}

QByteArray PhotoPainter::jpeg(const PhotoEdit &edit, int quality)
{
    const QMutexLocker lock(&m_mutex);
    follow(edit);
    m_paintedHalvings = -1;                     // the screen has seen nothing of this
    QImage picture = m_all.picture;
    picture.setColorSpace(m_photo.colorSpace());            // else a phone's photo would look pale to others
    return jpegOf(picture, quality);
}

QList<QImage> PhotoPainter::filterSamples(const PhotoEdit &edit, int side)
{
    const QMutexLocker lock(&m_mutex);
    follow(edit);
    m_paintedHalvings = -1;
    const QSize place(side, side);
    const QImage small = covering(m_standing.picture, place);
    QList<QImage> samples;
    for (int filter = 0; filter <= photo_filters::names().size(); ++filter) {
        QImage sample = small;
        edit.tuning.colors().then(photo_filters::colors(filter)).applyTo(sample);
        samples.append(withRoundCorners(sample, place, 0.25));
    }
    return samples;
}
