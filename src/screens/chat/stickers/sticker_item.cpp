#include "sticker_item.h"

#include "providers/emoji/reaction_motion.h"
#include "providers/session_providers.h"
#include "widgets/engine/visible_part.h"
#include "widgets/window/sticker_effects.h"

#include <QQuickWindow>

void StickerItem::componentComplete()
{
    ContentItem::componentComplete();
    const MessagePtr message = row()->message();
    if (!window() || !message || !message->isSticker() || !message->stickerIsPremium() || message->stickerEffectUrl().isEmpty())
        return;
    ReactionMotion &motion = engineObject<SessionProviders>(qmlEngine(this))->reactionMotion;
    if (row()->look().isMine)
        motion.takeStickerEffect(*message);
    else if (!motion.hadStickerEffect(*message))
        m_watching = connect(window(), &QQuickWindow::afterAnimating, this, &StickerItem::see);
}

void StickerItem::see()
{
    const QRectF part = visiblePart(*this);
    if (part.width() * part.height() < 0.6 * width() * height())
        return;
    disconnect(m_watching);
    const Message &message = *row()->message();
    if (engineObject<SessionProviders>(qmlEngine(this))->reactionMotion.takeStickerEffect(message))
        engineObject<StickerEffects>(qmlEngine(this))->playByItself(message.stickerEffectUrl());
}
