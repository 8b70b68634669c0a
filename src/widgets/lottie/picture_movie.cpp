#include "picture_movie.h"

#include "platform/picture_file.h"
#include "widgets/pictures/fitted.h"

namespace {
constexpr int s_mostFrames = 1000;
constexpr int s_shortest = 20, s_usual = 100;           // ms; many files ask for no time at all and mean the usual one
}

std::shared_ptr<PictureMovie> PictureMovie::open(const QString &path, std::stop_token stop)
{
    const auto picture = stop.stop_requested() ? nullptr : openMovingPicture(path, {64, 64}, PictureFit::Within);
    if (!picture || picture->read().isNull())
        return nullptr;
    const int time = picture->nextImageDelay();
    const std::shared_ptr<PictureMovie> movie(new PictureMovie(path, stop));
    movie->m_frameCount = std::clamp(picture->frameCount(), 1, s_mostFrames);
    movie->m_duration = movie->m_frameCount * (time < s_shortest ? s_usual : time);
    return movie;
}

QList<QImage> PictureMovie::frames(const QList<int> &numbers, QSize pixels)
{
    QList<QImage> images;
    for (const int number : numbers)
        images.append(frame(number, pixels));
    return images;
}

QImage PictureMovie::frame(int number, QSize pixels)
{
    if (!m_reader || pixels != m_last.size() || number < m_next - 1) {
        m_reader = openMovingPicture(m_path, pixels, PictureFit::Within);
        m_next = 0;
        m_last = QImage(pixels, QImage::Format_ARGB32_Premultiplied);
        m_last.fill(Qt::transparent);
    }
    for (; m_reader && m_next <= number && !m_stop.stop_requested(); ++m_next) {
        const QImage picture = m_reader->read();
        if (picture.isNull())
            break;
        m_last = fitted(picture, pixels);
    }
    return m_last;
}
