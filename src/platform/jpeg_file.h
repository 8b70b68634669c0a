#pragma once

#include <QByteArray>

class QImage;

// The picture as a JPEG that keeps its colours as fine as its lights: thin red lines stay red. What shines through is
// white, as on paper. Throws when it can't be made.
QByteArray jpegOf(const QImage &picture, int quality);
