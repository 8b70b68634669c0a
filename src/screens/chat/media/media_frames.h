#pragma once

#include "database/media_dims_cache.h"
#include "models/attachment.h"

// How high pictures and videos are drawn: by what the service says of them and by what was seen of them before.
class MediaFrames
{
public:
    explicit MediaFrames(MediaDimsCache &shapes) : shapes(shapes) {}

    qreal height(const Attachment &file, qreal width) const;
    qreal filmHeight(const Attachment &file, qreal width) const;            // where it plays in its bubble
    void learnFilm(const Attachment &file, double ratio) const;             // as its player shows it

    MediaDimsCache &shapes;

private:
    std::optional<double> seenRatio(const Attachment &file) const;
};
