#include "emoji_pack_card.h"

#include "l10n/texts.h"
#include "providers/chat/chat_provider.h"
#include "providers/session_providers.h"
#include "services/emoji/emoji_status_service.h"
#include "widgets/toast/app_toast.h"

void EmojiPackCard::componentComplete()
{
    m_service = &engineObject<SessionProviders>(qmlEngine(this))->emojiStatusService;
    load();
}

QCoro::Task<> EmojiPackCard::load()
{
    const Turn life = m_life.current();
    std::optional<EmojiPack> pack;
    try {
        pack = co_await m_service->pack(m_packId);
    } catch (const std::exception &failure) {
        qInfo("an emoji pack is missing: %s", failure.what());
    }
    if (!life.isCurrent())
        co_return;
    m_pack = pack;
    m_isMissing = !pack;
    emit loaded();
    emit changed();
}

QString EmojiPackCard::title() const
{
    return m_isMissing ? fixedText<"emojiPackMissing">() : m_pack ? m_pack->name : fixedText<"emojiPack">();
}

QVariantList EmojiPackCard::emojis() const
{
    QVariantList emojis;
    for (const EmojiStatus &emoji : m_pack ? m_pack->emojis : QList<EmojiStatus>())
        emojis.append(QVariant::fromValue(emoji));
    return emojis;
}

void EmojiPackCard::toggle()
{
    if (!m_pack || m_isBusy)
        return;
    m_isBusy = true;
    emit changed();
    send();
}

QCoro::Task<> EmojiPackCard::send()
{
    const SessionProviders &providers = *engineObject<SessionProviders>(qmlEngine(this));
    const Turn life = m_life.current(), account = providers.chat.session().generation.current();
    const QPointer<AppToast> toast = engineObject<AppToast>(qmlEngine(this));
    const bool isInstalled = m_pack->isInstalled;
    bool isDone = false;
    try {
        auto request = isInstalled ? m_service->uninstall(m_packId) : m_service->install(m_packId);
        co_await request;
        isDone = true;
    } catch (const std::exception &failure) {
        qInfo("an emoji pack was neither added nor removed: %s", failure.what());
    }
    if (!isDone && toast && account.isCurrent())            // also once the card is closed
        toast->tell(fixedText<"emojiPackFailed">(), true);
    if (!life.isCurrent())
        co_return;
    m_isBusy = false;
    if (isDone)
        m_pack->isInstalled = !isInstalled;
    emit changed();
    if (isDone)
        toast->show(isInstalled ? fixedText<"emojiPackRemoved">() : fixedText<"emojiPackAdded">());
}
