#pragma once

#include "photo_frame.h"
#include "photo_mark.h"
#include "photo_tuning.h"

// All that was done to a photo. The marks lie above what changes its colours.
struct PhotoEdit
{
    PhotoFrame frame;
    PhotoTuning tuning;
    int filter = 0;                             // 0 = none
    qreal blur = 0;                             // 1 = most
    PhotoMarks marks;

    bool operator==(const PhotoEdit &) const = default;
};
