#include "emoji_status_choice.h"

#include "emoji_pack_tab.h"
#include "l10n/texts.h"
#include "providers/account/auth_provider.h"
#include "providers/emoji/own_emoji_status.h"
#include "providers/session_providers.h"
#include "screens/settings/errand.h"
#include "services/emoji/emoji_status_service.h"

using namespace std::chrono_literals;

void EmojiStatusChoice::componentComplete()
{
    m_providers = engineObject<SessionProviders>(qmlEngine(this));
    connect(&m_providers->auth, &AuthProvider::changed, this, &EmojiStatusChoice::refresh);
    load();
}

std::optional<EmojiStatus> EmojiStatusChoice::worn() const
{
    const std::optional<User> &me = m_providers->auth.user();
    return me ? me->activeEmojiStatus() : std::nullopt;
}

QCoro::Task<> EmojiStatusChoice::load()
{
    const Turn life = m_life.current();
    m_userId = m_providers->auth.user() ? m_providers->auth.user()->id : 0;
    const QList<EmojiStatus> recents = m_providers->emojiStatusService.recent(m_userId);
    QList<EmojiPack> packs;
    try {
        packs = co_await m_providers->emojiStatusService.catalog();
    } catch (const std::exception &failure) {
        qInfo("emoji packs are missing: %s", failure.what());
        if (life.isCurrent()) {
            m_hasFailed = true;
            refresh();
        }
        co_return;
    }
    if (!life.isCurrent())
        co_return;
    const auto status = worn();
    const auto own = std::find_if(packs.begin(), packs.end(), [&](const EmojiPack &pack) { return status && pack.id == status->packId; });
    if (own != packs.end())
        std::rotate(packs.begin(), own, own + 1);
    m_recents = recents;
    m_packs = packs;
    m_selected = recents.isEmpty() && !packs.isEmpty() ? packs.first().id : qint64(RecentEmojis);
    emit packsChanged();
    refresh();
    if (m_selected != RecentEmojis)
        loadPack(m_selected);
}

QCoro::Task<> EmojiStatusChoice::loadPack(qint64 id)
{
    if (m_loaded.contains(id))
        co_return;
    const Turn life = m_life.current();
    std::optional<EmojiPack> pack;
    try {
        pack = co_await m_providers->emojiStatusService.pack(id);
    } catch (const std::exception &failure) {
        qInfo("an emoji pack is missing: %s", failure.what());
    }
    if (!pack || !life.isCurrent())
        co_return;
    m_loaded.insert(id, *pack);
    refresh();
}

QVariantList EmojiStatusChoice::packs() const
{
    QVariantList tabs;
    for (const EmojiPack &pack : m_packs.value_or(QList<EmojiPack>()))
        tabs.append(QVariant::fromValue(EmojiPackTab{pack.id, pack.name, pack.previewUrl}));
    return tabs;
}

void EmojiStatusChoice::select(qint64 pack)
{
    m_selected = pack;
    m_text.clear();
    endSearch();
    if (pack != RecentEmojis)
        loadPack(pack);
}

// The search

void EmojiStatusChoice::endSearch()
{
    m_typing.stop();
    m_searches.next();
    m_results.reset();
    m_category.clear();
    refresh();
}

void EmojiStatusChoice::setText(const QString &text)
{
    if (text == m_text)
        return;
    m_text = text;
    m_typing.stop();
    if (text.trimmed().isEmpty())
        return endSearch();
    m_typing.start(300ms, [this] { search({}, m_text.trimmed()); });
    emit choiceChanged();
}

void EmojiStatusChoice::searchCategory(const QString &category)
{
    search(category, m_text.trimmed());
}

QCoro::Task<> EmojiStatusChoice::search(QString category, QString text)
{
    const Turn search = m_searches.next();
    m_category = category;
    m_results.emplace();
    refresh();
    std::optional<QList<EmojiStatus>> found;
    try {
        found = co_await m_providers->emojiStatusService.search(category, text);
    } catch (const std::exception &failure) {
        qInfo("the search for emoji failed: %s", failure.what());
    }
    if (!search.isCurrent())
        co_return;
    m_results = found ? *found : foundHere(text);
    refresh();
}

QList<EmojiStatus> EmojiStatusChoice::foundHere(const QString &text) const
{
    QList<EmojiStatus> found;
    if (text.isEmpty() || !m_packs)
        return found;
    const auto fits = [&](const QString &word) { return word.contains(text, Qt::CaseInsensitive); };
    for (const EmojiPack &tab : *m_packs) {
        for (const EmojiStatus &emoji : m_loaded.value(tab.id).emojis) {
            if (fits(emoji.emoji) || std::any_of(emoji.keywords.begin(), emoji.keywords.end(), fits))
                found.append(emoji);
        }
    }
    return found;
}

// What is shown

const QList<EmojiStatus> *EmojiStatusChoice::shownEmojis() const
{
    if (m_results)
        return &*m_results;
    if (m_selected == RecentEmojis)
        return &m_recents;
    const auto pack = m_loaded.constFind(m_selected);
    return pack == m_loaded.constEnd() ? nullptr : &pack->emojis;
}

void EmojiStatusChoice::refresh()
{
    QList<EmojiCell> cells;
    const QList<EmojiStatus> *emojis = m_packs && !m_hasFailed ? shownEmojis() : nullptr;
    if (emojis && !emojis->isEmpty()) {
        const std::optional<EmojiStatus> status = worn();
        if (status && !m_results)
            cells.append({{}, fixedText<"removeStatus">(), true});
        for (const EmojiStatus &emoji : *emojis) {
            EmojiStatus lasting = emoji;
            lasting.expiresAt.reset();                      // recent ones were worn for some time
            cells.append({lasting, emoji.emoji, false, status && status->id == emoji.id});
        }
    }
    if (cells != m_cells) {
        m_cells = cells;
        emit cellsChanged();
    }
    emit choiceChanged();
}

QVariantList EmojiStatusChoice::cells() const
{
    QVariantList cells;
    for (const EmojiCell &cell : m_cells)
        cells.append(QVariant::fromValue(cell));
    return cells;
}

bool EmojiStatusChoice::isWaiting() const
{
    return !m_hasFailed && (!m_packs || !shownEmojis());
}

QString EmojiStatusChoice::note() const
{
    if (m_hasFailed)
        return fixedText<"emojisNotLoaded">();
    if (isWaiting() || !m_cells.isEmpty())
        return {};
    if (m_results)
        return fixedText<"noEmojisFound">();
    return m_packs->isEmpty() ? fixedText<"noEmojiPacks">() : fixedText<"noEmojis">();
}

// The choice

void EmojiStatusChoice::choose(const EmojiCell &cell, int seconds)
{
    if (m_isBusy)
        return;
    m_isBusy = true;
    emit busyChanged();
    send(cell.clears ? std::nullopt : std::optional(cell.emoji), seconds > 0 ? std::optional<qint64>(seconds) : std::nullopt);
}

QCoro::Task<> EmojiStatusChoice::send(std::optional<EmojiStatus> emoji, std::optional<qint64> seconds)
{
    const Turn life = m_life.current();
    const Errand errand(qmlEngine(this));
    OwnEmojiStatus::Answer answer;
    try {
        answer = co_await m_providers->ownEmojiStatus.set(emoji, seconds);
    } catch (const std::exception &failure) {
        qInfo("the emoji status was not set: %s", failure.what());
        errand.complain(fixedText<"statusNotSaved">());
        if (life.isCurrent()) {
            m_isBusy = false;
            emit busyChanged();
        }
        co_return;
    }
    if (!life.isCurrent())
        co_return;
    if (answer == OwnEmojiStatus::Answer::SaysNothing)
        errand.say(fixedText<"statusNotConfirmed">());
    else if (answer == OwnEmojiStatus::Answer::IsOver)
        errand.complain(fixedText<"statusAlreadyOver">());
    if (emoji)
        m_providers->emojiStatusService.noteRecent(m_userId, *emoji);
    emit chosen();
}
