#include "emoji_places.h"

#include "widgets/emoji/emoji_status_icon.h"
#include "widgets/qt/scene.h"

#include <QQmlEngine>
#include <QQuickWindow>
#include <QSGImageNode>

namespace {
// Onto whole pixels, or the picture would be blurred.
QRectF snapped(const QRectF &rect, qreal ratio)
{
    const auto snap = [ratio](qreal value) { return std::round(value * ratio) / ratio; };
    return {snap(rect.x()), snap(rect.y()), snap(rect.width()), snap(rect.height())};
}
}

EmojiPlaces::EmojiPlaces(QQuickItem &item) : m_item(item) {}

EmojiPlaces::~EmojiPlaces()
{
    forget(m_places);
}

void EmojiPlaces::setYieldable(bool isYieldable)
{
    m_isYieldable = isYieldable;
    for (const auto &icon : m_icons)
        icon->setYieldable(isYieldable);
}

EmojiStatusIcon &EmojiPlaces::icon(size_t number)
{
    if (number == m_icons.size()) {
        m_icons.push_back(std::make_unique<EmojiStatusIcon>(&m_item));
        QQmlEngine::setContextForObject(m_icons.back().get(), qmlContext(&m_item));
        m_icons.back()->setYieldable(m_isYieldable);
    }
    return *m_icons[number];
}

void EmojiPlaces::update(const QTextDocument &document, const std::function<QColor(const TextFragment &)> &colorOf)
{
    const std::vector<Place> before = std::exchange(m_places, {});      // held until the new ones are
    size_t iconCount = 0;
    QQuickWindow *window = m_item.window();
    QQmlEngine *engine = qmlEngine(&m_item);
    if (window && engine) {
        auto *pictures = engineObject<EmojiPictures>(engine);
        const qreal ratio = window->effectiveDevicePixelRatio();
        forEachFragment(document, [&](const TextFragment &fragment) {
            const auto emoji = InlineEmoji::of(QChar::ObjectReplacementCharacter, fragment.format);
            const QColor color = emoji ? colorOf(fragment) : QColor();
            if (!color.isValid())
                return;
            const auto picture = emoji->custom ? nullptr : pictures->find(*engine, *emoji, ratio, color);
            for (int i = 0; i < fragment.length; ++i) {
                if (document.characterAt(fragment.position + i) != QChar::ObjectReplacementCharacter)
                    continue;
                const QPointF corner(fragment.rect(fragment.start + i, 1).x() + emoji->left, fragment.baseline() - emoji->top);
                const QRectF rect = snapped({corner, QSizeF(emoji->size, emoji->size)}, ratio);
                if (picture) {
                    m_places.push_back({rect, picture});
                    continue;
                }
                EmojiStatusIcon &custom = icon(iconCount++);
                custom.setStatus(*emoji->custom);
                custom.setColor(color);
                custom.setSide(rect.width());
                custom.setPosition(rect.topLeft());
            }
        });
    }
    // The scene compares each picture with all that are drawn before the next of its kind.
    std::ranges::stable_sort(m_places, {}, [](const Place &place) { return place.picture.get(); });
    m_icons.resize(iconCount);
    forget(before);
    for (const Place &place : m_places)
        QObject::connect(place.picture.get(), &EmojiPicture::arrived, &m_item, &QQuickItem::update, Qt::UniqueConnection);
}

void EmojiPlaces::forget(const std::vector<Place> &places) const
{
    for (const Place &place : places)
        QObject::disconnect(place.picture.get(), nullptr, &m_item, nullptr);
}

QVariantList EmojiPlaces::rects() const
{
    QVariantList rects;
    for (const Place &place : m_places)
        rects.append(QVariant(place.rect));
    for (const auto &icon : m_icons)
        rects.append(QVariant(QRectF(icon->position(), QSizeF(icon->side(), icon->side()))));
    return rects;
}

void EmojiPlaces::draw(QSGNode &parent) const
{
    for (const Place &place : m_places) {
        QSGTexture *texture = scene::textureOf(place.picture->texture(), m_item);
        if (!texture)
            continue;
        QSGImageNode *image = m_item.window()->createImageNode();
        image->setTexture(texture);
        image->setRect(place.rect);
        image->setFiltering(QSGTexture::Linear);
        parent.appendChildNode(image);
    }
}
