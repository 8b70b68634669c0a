#include "sticker_effects.h"

#include "theme/motion.h"
#include "theme/theme.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

bool StickerEffects::canPlay(const QString &address)
{
    const auto endings = {".json"_L1, ".tgs"_L1, ".lottie"_L1};
    return std::any_of(endings.begin(), endings.end(), [&](QLatin1StringView ending) { return address.endsWith(ending, Qt::CaseInsensitive); });
}

void StickerEffects::play(const QString &address, const QRectF &sticker)
{
    if (!canPlay(address))
        return;
    stop();
    m_address = address;
    m_sticker = sticker;
    m_patience.start(8s, [this] { stop(); });
    emit changed();
}

void StickerEffects::playByItself(const QString &address)
{
    if (!m_theme.isLite() && !Motion::isStill())
        play(address);
}

void StickerEffects::stop()
{
    m_patience.stop();
    if (m_address.isEmpty())
        return;
    m_address.clear();
    emit changed();
}

QRectF StickerEffects::placeIn(const QSizeF &window, const QRectF &sticker)
{
    const double width = window.width(), height = window.height();
    const double wanted = sticker.isEmpty() ? std::min(0.85 * width, 0.9 * height)
                                            : std::min(3.2 * std::max(sticker.width(), sticker.height()), 1.4 * std::min(width, height));
    const double side = std::min({wanted, width, height});
    const QPointF middle = sticker.isEmpty() ? QPointF(width / 2, height / 2) : sticker.center();
    return {std::clamp(middle.x() - side / 2, 0.0, width - side), std::clamp(middle.y() - side / 2, 0.0, height - side), side, side};
}
