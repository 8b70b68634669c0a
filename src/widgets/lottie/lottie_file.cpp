#include "lottie_file.h"

#include "lottie_cost.h"
#include "utils/gunzip.h"

#include <QFile>
#include <QJsonDocument>

#include <rlottie.h>

namespace {

constexpr qint64 s_mostBytes = 8 << 20;
constexpr double s_mostShapes = 20'000;
constexpr int s_longest = 60'000;                       // ms
constexpr size_t s_mostFrames = 60 * 60;

QByteArray read(const QString &path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly) || file.size() > s_mostBytes)
        return {};
    const QByteArray data = file.read(s_mostBytes);
    try {
        return data.startsWith("\x1f\x8b") ? gunzip(data, s_mostBytes) : data;
    } catch (const std::exception &error) {
        qInfo("an animation can't be unpacked: %s", error.what());
        return {};
    }
}

} // namespace

std::shared_ptr<LottieFile> LottieFile::open(const QString &path)
{
    const QByteArray text = read(path);
    const QJsonDocument json = QJsonDocument::fromJson(text);
    if (!json.isObject() || lottieCost(json.object()) > s_mostShapes)
        return nullptr;
    std::shared_ptr<rlottie::Animation> animation = rlottie::Animation::loadFromData(text.toStdString(), {}, {}, false);
    if (!animation || animation->totalFrame() < 1 || animation->totalFrame() > s_mostFrames || animation->frameRate() <= 0)
        return nullptr;
    const std::shared_ptr<LottieFile> file(new LottieFile);
    file->m_frameCount = int(animation->totalFrame());
    file->m_duration = int(std::min<double>(s_longest, 1000 * file->m_frameCount / animation->frameRate()));
    file->m_animation = std::move(animation);
    return file;
}

QImage LottieFile::frame(int number, QSize pixels)
{
    QImage image(pixels, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    m_animation->renderSync(size_t(number), rlottie::Surface(reinterpret_cast<uint32_t *>(image.bits()), size_t(image.width()),
                                                             size_t(image.height()), size_t(image.bytesPerLine())));
    return image;
}
