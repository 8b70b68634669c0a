/*
 * Loads the installed packs, puts them in the order of their use and keeps the tabs and the open
 * pack's stickers in step with the provider. load() fetches the packs and then their stickers;
 * later changes in the provider come in through follow(). Both end in show(), which rebuilds the
 * tabs and the sticker list from the current state. classBegin() has to run first, because it
 * finds the provider that the other methods use.
 */
#include "sticker_shelf.h"

#include "pack_usage.h"
#include "providers/emoji/sticker_provider.h"
#include "providers/session_providers.h"
#include "services/account/account_prefs.h"
#include "sticker_look.h"
#include "utils/background.h"
#include "widgets/engine/engine_object.h"

using namespace Qt::Literals::StringLiterals;

namespace {

const QString usageKey = u"sticker_pack_usage"_s;

// As a set, so that follow() notices packs that come or go, but not the different order that
// noteUse() leaves.
QSet<qint64> idsOf(const QList<StickerPack> &packs)
{
    QSet<qint64> ids;
    for (const StickerPack &pack : packs)
        ids.insert(pack.id);
    return ids;
}

} // namespace

void StickerShelf::classBegin()
{
    m_providers = engineObject<SessionProviders>(qmlEngine(this));
    m_provider = &m_providers->stickers;
    connect(m_provider, &StickerProvider::changed, this, &StickerShelf::follow);
}

AccountPrefs StickerShelf::prefs() const
{
    return {m_providers->preferences, m_providers->accounts.scope()};
}

// Loading

void StickerShelf::refresh()
{
    m_answered.clear();
    m_isLoading = true;
    show();
    inBackground(load());
}

QCoro::Task<> StickerShelf::load()
{
    const Turn turn = m_turns.next();
    co_await m_provider->loadMyPacks();
    // A load that a later one has overtaken leaves the state to that one.
    if (!turn.isCurrent())
        co_return;
    takePacks();
    m_openPack = m_packs.isEmpty() ? 0 : m_packs.first().id;
    m_isLoading = false;
    show();

    // The first ones are looked at: they don't wait for the others.
    const QList<StickerPack> packs = m_packs;
    // Goes by the copy, since follow() or noteUse() may rearrange m_packs during this wait.
    if (!packs.isEmpty())
        co_await loadStickers(packs.first().id);
    for (qsizetype i = 1; turn.isCurrent() && i < packs.size(); ++i)
        inBackground(loadStickers(packs[i].id));
}

QCoro::Task<> StickerShelf::loadStickers(qint64 packId)
{
    const Turn life = m_life.current();
    co_await m_provider->loadPackStickers(packId);
    if (!life.isCurrent())
        co_return;
    // From here on stickersOf() answers an empty list instead of nothing if the provider knows no
    // stickers of this pack, so hasStickers() becomes true.
    m_answered.insert(packId);
    show();
}

void StickerShelf::takePacks()
{
    m_packs = PackUsage(prefs().getString(usageKey).value_or(QString())).sorted(m_provider->packs());
}

void StickerShelf::follow()
{
    // load() takes the packs itself when its answer is there.
    if (m_isLoading)
        return;
    if (idsOf(m_packs) != idsOf(m_provider->packs())) {
        takePacks();
        if (!m_packs.isEmpty() && !idsOf(m_packs).contains(m_openPack))
            return open(m_packs.first().id);
    }
    show();
}

// What is shown

std::optional<QList<Sticker>> StickerShelf::stickersOf(qint64 packId) const
{
    // Three cases: the provider's list, an empty list once the pack was asked for, and nothing as
    // long as the answer is open.
    if (const auto known = m_provider->stickersOf(packId))
        return known;
    return m_answered.contains(packId) ? std::optional(QList<Sticker>()) : std::nullopt;
}

void StickerShelf::show()
{
    QList<PackTab> tabs;
    for (const StickerPack &pack : m_packs)
        tabs.append(PackTab::of(pack, stickersOf(pack.id).value_or(QList<Sticker>())));
    m_tabs.show(tabs);

    QList<Sticker> shown = stickersOf(m_openPack).value_or(QList<Sticker>());
    shown.removeIf([](const Sticker &sticker) {             // a film without a picture
        return sticker.fileType == "webm"_L1 && sticker.gifPath.isNull() && sticker.thumbnailPath.isNull();
    });
    // The signal is held back when the list is the same, so the tiles aren't made anew with each
    // change of the tabs.
    if (shown != m_shown) {
        m_shown = shown;
        emit stickersChanged();
    }
    emit changed();
}

QVariantList StickerShelf::stickers() const
{
    QVariantList list;
    for (const Sticker &sticker : m_shown)
        list.append(QVariant::fromValue(StickerLook::of(sticker)));
    return list;
}

// Choosing

void StickerShelf::open(qint64 packId)
{
    m_openPack = packId;
    show();
    if (!hasStickers())
        inBackground(loadStickers(packId));
}

void StickerShelf::choose(int index)
{
    // The index counts in m_shown, from which the unshowable ones are gone. The sticker is copied
    // because noteUse() calls show(), which may replace that list.
    const Sticker sticker = m_shown.at(index);
    noteUse();
    emit chosen(sticker);
}

void StickerShelf::noteUse()
{
    PackUsage usage(prefs().getString(usageKey).value_or(QString()));
    usage.add(m_openPack);
    prefs().setString(usageKey, usage.text());
    const auto used = std::find_if(m_packs.begin(), m_packs.end(), [this](const StickerPack &pack) { return pack.id == m_openPack; });
    if (used == m_packs.end() || used == m_packs.begin())
        return;
    // Moves the used pack to the front and keeps the others in order: 5, 7, 9 becomes 9, 5, 7 when
    // 9 was used. The next takePacks() sorts by the stored usage again.
    std::rotate(m_packs.begin(), used, used + 1);
    show();
}
