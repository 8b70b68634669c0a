#include "sticker_item.h"

#include "providers/emoji/reaction_motion.h"
#include "providers/emoji/sticker_provider.h"
#include "providers/session_providers.h"
#include "utils/background.h"
#include "widgets/engine/visible_part.h"
#include "widgets/window/sticker_effects.h"

#include <QQuickWindow>

void StickerItem::componentComplete()
{
    ContentItem::componentComplete();
    const MessagePtr message = row()->message();
    if (!window() || !message || !message->isSticker() || !message->stickerIsPremium())
        return;
    ReactionMotion &motion = engineObject<SessionProviders>(qmlEngine(this))->reactionMotion;
    if (row()->look().isMine)
        motion.takeStickerEffect(*message);
    else if (!motion.hadStickerEffect(*message))
        m_watching = connect(window(), &QQuickWindow::afterAnimating, this, &StickerItem::see);
}

bool StickerItem::isSeen() const
{
    const QRectF part = visiblePart(*this);
    return part.width() * part.height() >= 0.6 * width() * height();
}

void StickerItem::see()
{
    if (!isSeen())
        return;
    disconnect(m_watching);
    inBackground(play(row()->message()));
}

QCoro::Task<> StickerItem::play(MessagePtr message)
{
    const Turn life = m_life.current();
    SessionProviders &providers = *engineObject<SessionProviders>(qmlEngine(this));
    const QString effect = co_await providers.stickers.findEffect(message);
    if (!life.isCurrent() || effect.isNull() || !window() || !isSeen())
        co_return;
    if (providers.reactionMotion.takeStickerEffect(*message))
        engineObject<StickerEffects>(qmlEngine(this))->playByItself(effect);
}
