#include "animation.h"

#include "lottie_cost.h"
#include "utils/gunzip.h"

#include <QJsonDocument>

#include <rlottie.h>

namespace {

constexpr qsizetype s_mostBytes = 8 << 20;
constexpr double s_mostShapes = 20'000;

QByteArray unpacked(const QByteArray &file)
{
    try {
        return file.startsWith("\x1f\x8b") ? gunzip(file, s_mostBytes) : file;
    } catch (const std::exception &error) {
        qInfo("an animation can't be unpacked: %s", error.what());
        return {};
    }
}

} // namespace

Animation::Animation(std::unique_ptr<rlottie::Animation> shapes) : m_shapes(std::move(shapes)) {}

Animation::~Animation() = default;

std::unique_ptr<Animation> Animation::open(const QByteArray &file)
{
    const QByteArray text = unpacked(file);
    const QJsonDocument json = QJsonDocument::fromJson(text);
    if (!json.isObject() || lottieCost(json.object()) > s_mostShapes)
        return nullptr;
    auto shapes = rlottie::Animation::loadFromData(text.toStdString(), {}, {}, false);
    return shapes ? std::unique_ptr<Animation>(new Animation(std::move(shapes))) : nullptr;
}

std::size_t Animation::frameCount() const
{
    return m_shapes->totalFrame();
}

double Animation::frameRate() const
{
    return m_shapes->frameRate();
}

void Animation::draw(std::size_t frame, std::uint32_t *pixels, std::size_t width, std::size_t height)
{
    std::fill_n(pixels, width * height, 0);
    m_shapes->renderSync(frame, rlottie::Surface(pixels, width, height, 4 * width));
}
