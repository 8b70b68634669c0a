#include "apple_emoji.h"

#include "theme/theme.h"
#include "widgets/qt/scene.h"

#include <QQmlEngine>
#include <QQuickWindow>
#include <QSGImageNode>

AppleEmoji::AppleEmoji(QQuickItem *parent) : QQuickItem(parent)
{
    setFlag(ItemHasContents);
}

void AppleEmoji::setEmoji(const QString &emoji)
{
    if (emoji == m_emoji)
        return;
    m_emoji = emoji;
    polish();
    emit emojiChanged();
}

void AppleEmoji::geometryChange(const QRectF &now, const QRectF &before)
{
    QQuickItem::geometryChange(now, before);
    if (now.size() != before.size())
        polish();
}

void AppleEmoji::itemChange(ItemChange change, const ItemChangeData &data)
{
    if (change == ItemDevicePixelRatioHasChanged || change == ItemSceneChange)
        polish();
    QQuickItem::itemChange(change, data);
}

void AppleEmoji::updatePolish()
{
    QQmlEngine *engine = qmlEngine(this);
    if (!window() || !engine)
        return;
    const std::shared_ptr<EmojiPicture> before = std::exchange(m_picture, nullptr);     // held until the new one is
    const qreal size = std::min(width(), height());
    if (size > 0 && !m_emoji.isEmpty())
        m_picture = engineObject<EmojiPictures>(engine)->find(*engine, InlineEmoji::alone(m_emoji, size, 0),
                                                              window()->effectiveDevicePixelRatio(),
                                                              engineObject<Theme>(engine)->foregroundColor());
    if (before)
        disconnect(before.get(), nullptr, this, nullptr);
    if (m_picture)
        connect(m_picture.get(), &EmojiPicture::arrived, this, &QQuickItem::update);
    update();
}

QSGNode *AppleEmoji::updatePaintNode(QSGNode *old, UpdatePaintNodeData *)
{
    QSGTexture *texture = m_picture ? scene::textureOf(m_picture->texture(), *this) : nullptr;
    if (!texture) {
        delete old;
        return nullptr;
    }
    auto *node = old ? static_cast<QSGImageNode *>(old) : window()->createImageNode();
    const qreal size = std::min(width(), height());
    node->setTexture(texture);
    node->setRect((width() - size) / 2, (height() - size) / 2, size, size);
    node->setFiltering(QSGTexture::Linear);
    return node;
}
