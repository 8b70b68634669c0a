#include "custom_emoji_shelf.h"

#include "providers/account/auth_provider.h"
#include "providers/session_providers.h"
#include "services/emoji/emoji_status_service.h"
#include "utils/background.h"
#include "widgets/engine/engine_object.h"

static constexpr auto forText = EmojiStatusService::Use::Text;

void CustomEmojiShelf::classBegin()
{
    m_providers = engineObject<SessionProviders>(qmlEngine(this));
}

qint64 CustomEmojiShelf::userId() const
{
    const std::optional<User> &user = m_providers->auth.user();
    return user ? user->id : 0;
}

// Loading

void CustomEmojiShelf::load()
{
    if (!std::exchange(m_isAsked, true))
        inBackground(loadPacks());
}

QCoro::Task<> CustomEmojiShelf::loadPacks()
{
    const Turn life = m_life.current();
    QList<EmojiPack> packs;
    try {
        packs = co_await m_providers->emojiStatusService.catalog();
    } catch (const std::exception &failure) {
        qInfo("The emoji packs can't be loaded: %s", failure.what());
    }
    if (!life.isCurrent())
        co_return;
    m_recent = m_providers->emojiStatusService.recent(userId(), forText);
    m_packs = packs;
    m_openPack = hasRecent() ? -1 : 0;
    emit packsChanged();
    emit changed();
    emit emojiChanged();
    if (!packs.isEmpty())
        co_await loadPack(packs.first().id);
}

QCoro::Task<> CustomEmojiShelf::loadPack(qint64 packId)
{
    if (m_loaded.contains(packId))
        co_return;
    const Turn life = m_life.current();
    std::optional<EmojiPack> pack;
    try {
        pack = co_await m_providers->emojiStatusService.pack(packId);
    } catch (const std::exception &failure) {
        qInfo("The emoji pack %lld can't be loaded: %s", packId, failure.what());
    }
    if (!life.isCurrent() || !pack)
        co_return;
    m_loaded.insert(packId, pack->emojis);
    emit changed();
    if (openPack() >= 0 && openId() == packId)
        emit emojiChanged();
}

// What is shown

QStringList CustomEmojiShelf::previews() const
{
    QStringList urls;
    for (const EmojiPack &pack : m_packs.value_or(QList<EmojiPack>()))
        urls.append(pack.previewUrl);
    return urls;
}

int CustomEmojiShelf::openPack() const
{
    return m_openPack < 0 && !hasRecent() ? 0 : m_openPack;
}

void CustomEmojiShelf::open(int index)
{
    m_openPack = index;
    emit changed();
    emit emojiChanged();
    if (index >= 0)
        inBackground(loadPack(openId()));
}

QVariantList CustomEmojiShelf::emoji() const
{
    QVariantList list;
    if (!m_packs || m_packs->isEmpty())
        return list;
    for (const EmojiStatus &emoji : openPack() < 0 ? m_recent : m_loaded.value(openId()))
        list.append(QVariant::fromValue(emoji));
    return list;
}

void CustomEmojiShelf::noteChosen(const EmojiStatus &emoji)
{
    m_providers->emojiStatusService.noteRecent(userId(), emoji, forText);
    m_recent = m_providers->emojiStatusService.recent(userId(), forText);
    emit changed();                                         // those that are seen keep their places under the pointer
}
