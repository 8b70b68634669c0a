#include "emoji_places.h"

#include <QQmlEngine>
#include <QQuickWindow>
#include <QSGImageNode>

#include <private/qquickitem_p.h>
#include <private/qsgcontext_p.h>

namespace {
// Onto whole pixels, or the picture would be blurred.
QRectF snapped(const QRectF &rect, qreal ratio)
{
    const auto snap = [ratio](qreal value) { return std::round(value * ratio) / ratio; };
    return {snap(rect.x()), snap(rect.y()), snap(rect.width()), snap(rect.height())};
}
}

void EmojiPlaces::update(const QTextDocument &document, const std::function<QColor(const TextFragment &)> &colorOf)
{
    const std::vector<Place> before = std::exchange(m_places, {});      // held until the new ones are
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
            const auto picture = pictures->find(*engine, *emoji, ratio, color);
            for (int i = 0; i < fragment.length; ++i) {
                if (document.characterAt(fragment.position + i) != QChar::ObjectReplacementCharacter)
                    continue;
                const QPointF corner(fragment.rect(fragment.start + i, 1).x() + emoji->left, fragment.baseline() - emoji->top);
                m_places.push_back({snapped({corner, QSizeF(emoji->size, emoji->size)}, ratio), picture});
            }
        });
    }
    forget(before);
    for (const Place &place : m_places)
        QObject::connect(place.picture.get(), &EmojiPicture::arrived, &m_item, &QQuickItem::update, Qt::UniqueConnection);
}

void EmojiPlaces::forget(const std::vector<Place> &places) const
{
    for (const Place &place : places)
        QObject::disconnect(place.picture.get(), nullptr, &m_item, nullptr);
}

void EmojiPlaces::draw(QSGNode &parent) const
{
    QSGRenderContext *context = QQuickItemPrivate::get(&m_item)->sceneGraphRenderContext();
    for (const Place &place : m_places) {
        QSGTexture *texture = context->textureForFactory(place.picture->texture(), m_item.window());
        if (!texture)
            continue;
        QSGImageNode *image = m_item.window()->createImageNode();
        image->setTexture(texture);
        image->setRect(place.rect);
        image->setFiltering(QSGTexture::Linear);
        parent.appendChildNode(image);
    }
}
