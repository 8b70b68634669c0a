#pragma once

#include <QByteArray>

namespace standin {

// What the head of a picture or an MP4 video says; 0 = unknown.
struct MediaFacts
{
    int width = 0;
    int height = 0;
    int seconds = 0;
};
MediaFacts mediaFacts(const QByteArray &file);

}
