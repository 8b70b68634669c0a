#pragma once

#include <QImage>
#include <QList>
#include <QPainter>

#include <memory>

// Something that lies on a photo. Its places are pixels of the photo, and so are its measures.
class PhotoMark
{
public:
    virtual ~PhotoMark() = default;

    virtual QRectF area() const = 0;
    // Where it looks unlike an earlier form of itself, or unlike the mark that stood in its place.
    virtual QRectF changeFrom(const PhotoMark &earlier) const { return area() | earlier.area(); }
    // Made of what lies below it: it is drawn as a whole or not at all.
    virtual bool isOfGround() const { return false; }
    // The painter takes the photo's pixels. `ground` is what it has drawn on so far, and `part` what is wanted of it.
    virtual void paint(QPainter &painter, const QImage &ground, const QRect &part) const = 0;
};

using PhotoMarkPtr = std::shared_ptr<const PhotoMark>;
using PhotoMarks = QList<PhotoMarkPtr>;             // the lowest first

QRectF changeOf(const PhotoMarks &marks, const PhotoMarks &earlier);
