#include "sticker_catalog.h"

#include "providers/account/auth_provider.h"
#include "providers/emoji/sticker_provider.h"
#include "providers/session_providers.h"
#include "services/transport/failure_words.h"
#include "texts/interface_text.h"
#include "utils/background.h"
#include "utils/json.h"
#include "widgets/toast/app_toast.h"

using namespace Qt::Literals::StringLiterals;
using namespace std::chrono_literals;

void StickerCatalog::classBegin()
{
    m_providers = engineObject<SessionProviders>(qmlEngine(this));
    m_toast = engineObject<AppToast>(qmlEngine(this));
    m_stickers = &m_providers->stickers;
    connect(m_stickers, &StickerProvider::changed, this, &StickerCatalog::show);
}

void StickerCatalog::componentComplete()
{
    inBackground(load());
}

// The list

QCoro::Task<> StickerCatalog::load()
{
    const Turn life = m_life.current();
    std::optional<QList<QJsonObject>> catalog;
    try {
        catalog = co_await m_stickers->service.getCatalog();
    } catch (const std::exception &failure) {
        qInfo("The sticker catalogue can't be loaded: %s", failure.what());
    }
    if (!life.isCurrent())
        co_return;
    m_isLoading = false;
    if (catalog) {
        m_isKnown = true;
        const bool isAdult = m_providers->auth.user() && m_providers->auth.user()->isAdult;
        m_all.clear();
        for (const QJsonObject &json : *catalog) {
            StoreEntry entry = StoreEntry::fromJson(json);
            if (entry.isForAdults && !isAdult)
                continue;
            entry.id = int(m_all.size());
            m_all.append(entry);
        }
        m_found = m_all;                                    // whatever was searched for
    }
    show();
}

void StickerCatalog::search(const QString &text)
{
    m_query = text;
    m_found = m_all;
    m_found.removeIf([&](const StoreEntry &entry) { return !entry.isFoundBy(text); });
    show();
}

void StickerCatalog::show()
{
    for (StoreEntry &entry : m_found) {
        entry.isInstalled = entry.installedIn(m_stickers->packs());
        entry.isBeingAdded = m_adding && entry.tgName == *m_adding;
    }
    m_rows.show(m_found);
    emit changed();
}

// Removing

void StickerCatalog::remove(int entryId)
{
    if (const StickerPack *pack = m_all.at(entryId).installedIn(m_stickers->packs()))
        inBackground(uninstall(pack->id));
}

QCoro::Task<> StickerCatalog::uninstall(qint64 packId)
{
    const Turn life = m_life.current();
    co_await m_stickers->uninstallPack(packId);
    if (life.isCurrent())
        co_await load();
}

// Adding

void StickerCatalog::start(const StoreEntry &entry)
{
    const Turn addition = m_additions.next();
    m_adding = entry.tgName.isNull() ? u""_s : entry.tgName;
    show();
    if (entry.packId)
        inBackground(install(*entry.packId, addition));
    else if (!entry.tgName.isEmpty())
        inBackground(import(entry.tgName, addition));
}

QCoro::Task<> StickerCatalog::install(qint64 packId, Turn addition)
{
    const Turn life = m_life.current();
    const bool isInstalled = co_await m_stickers->installPack(packId);
    if (!life.isCurrent())
        co_return;
    if (isInstalled)
        emit installed();
    else
        giveUp(addition, fixedText<"packNotInstalled">());
}

QCoro::Task<> StickerCatalog::import(QString tgName, Turn addition)
{
    const Turn life = m_life.current();
    QJsonObject answer;
    try {
        answer = co_await m_stickers->service.importPack(tgName);
    } catch (const std::exception &failure) {
        DebugLogService::general(u"[Stickers] install error: "_s + QString::fromUtf8(failure.what()));
        if (life.isCurrent())
            giveUp(addition, fixedText<"fileError">().arg(failureWords(failure)));
        co_return;
    }
    const std::optional<qint64> packId = json::looseInt(answer["pack_id"_L1]);
    if (!life.isCurrent() || !packId)
        co_return;                                          // without a pack there is nothing to ask about
    if (answer["status"_L1] == "ready"_L1)
        co_await install(*packId, addition);
    else
        watchImport(*packId, addition);
}

void StickerCatalog::watchImport(qint64 packId, Turn addition)
{
    m_imports.next();
    m_poll.startRepeating(2s, [=, this] { inBackground(askAboutImport(packId, addition)); });
}

QCoro::Task<> StickerCatalog::askAboutImport(qint64 packId, Turn addition)
{
    const Turn turn = m_imports.current();
    std::optional<QJsonObject> answer;
    try {
        answer = co_await m_stickers->service.importStatus(packId);
    } catch (const std::exception &failure) {
        qInfo("The import of sticker pack %lld can't be followed: %s", packId, failure.what());
    }
    if (!turn.isCurrent())
        co_return;                                          // a later answer was quicker, and the last one
    const QString status = answer ? json::text(answer->value("status"_L1)) : QString();
    if (answer) {
        m_percent = json::looseNumber(answer->value("progress"_L1)).value_or(0);
        show();
        if (status != "ready"_L1 && status != "error"_L1)
            co_return;
    }
    m_poll.stop();
    m_imports.next();
    if (status == "ready"_L1)
        co_await install(packId, addition);
    else
        giveUp(addition, answer ? fixedText<"couldNotImportPack">() : QString());
}

// Another pack may be on its way by now.
void StickerCatalog::giveUp(const Turn &addition, const QString &reason)
{
    if (addition.isCurrent()) {
        m_adding.reset();
        show();
    }
    if (!reason.isEmpty())
        m_toast->show(reason, {.isError = true});
}
