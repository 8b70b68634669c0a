#pragma once

#include <QSize>
#include <QString>

// The JPEG that comes out of the editor.
struct ImageGeneration
{
    int quality = 100;
    QSize bounds{2000, 2000};                   // a larger picture is made smaller
};

// How the photo editor behaves for one of its callers.
struct PhotoEditorConfigs
{
    qreal minScale = 0.3;                       // of the whole photo on the screen
    qreal maxScale = 5;
    int historyLimit = 1000;
    ImageGeneration imageGeneration;
};

inline PhotoEditorConfigs koltaPhotoEditorConfigs(qreal minScale = 0.3, const ImageGeneration &imageGeneration = {})
{
    return {.minScale = minScale, .imageGeneration = imageGeneration};
}
