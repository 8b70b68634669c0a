#pragma once

#include <QRect>
#include <QTransform>

// The part of a photo that is kept, and how it stands. Places are pixels of the photo as it was opened.
struct PhotoFrame
{
    static PhotoFrame whole(QSize photo) { return {QRect({}, photo)}; }

    QSize size() const;                         // of the part as it stands
    QTransform onto(QSizeF picture) const;      // from the photo into a picture that shows the part
    void turn(int quarters);                    // to the right
    void mirror();                              // left and right, as they are seen

    bool operator==(const PhotoFrame &) const = default;

    QRect part;
    bool isMirrored = false;                    // before it is turned
    int quarters = 0;                           // that it is turned to the right, 0 to 3
};

// As large as the bounds allow, and never larger than it is.
QSize boundedSize(QSize size, QSize bounds);
