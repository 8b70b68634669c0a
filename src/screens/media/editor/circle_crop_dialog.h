#pragma once

#include <QCoroTask>
#include <QString>

class Navigator;

// Lets the user cut a photo for an avatar: a square with a circle as its guide.
class CircleCropDialog
{
public:
    // The path of the cut picture in `folder`, a JPEG of at most 1024 x 1024 pixels; null when the user cancels. Throws when
    // the photo can't be opened.
    static QCoro::Task<QString> show(Navigator &navigator, QString folder, QString imagePath);
};

// Likewise for a photo of the profile: 3 by 4 at first, then in any shape.
class PortraitCropDialog
{
public:
    static QCoro::Task<QString> show(Navigator &navigator, QString folder, QString imagePath);
};
