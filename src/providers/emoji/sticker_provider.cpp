#include "sticker_provider.h"

#include "config/api_config.h"
#include "services/transport/api_exception.h"
#include "utils/json.h"
#include "utils/waiting.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr milliseconds s_patience = 8s;

QString latinLettersAndDigits(const QString &text)
{
    QString bare;
    for (const QChar letter : text.toLower()) {
        if ((letter >= u'a' && letter <= u'z') || (letter >= u'0' && letter <= u'9'))
            bare += letter;
    }
    return bare;
}

// Messages hold paths or, as the service likes, whole addresses.
QString belowStorage(const QString &path)
{
    const QString storage = ApiConfig::current().stickerUrl + u'/';
    return path.startsWith(storage) ? path.sliced(storage.size()) : path;
}

// Null unless it lies with the sticker's own pack: anything else its author could have made, to draw over the window.
QString effectNamedBy(const Message &message)
{
    static const QRegularExpression plainPath(u"^stickers/([\\w-]+)(/[\\w-][\\w.-]*)+\\z"_s, QRegularExpression::UseUnicodePropertiesOption);
    const QString effect = message.meta ? belowStorage(json::text(message.meta->value("effect_path"_L1))) : QString();
    const QString pack = plainPath.match(effect).captured(1);
    const bool isOwn = message.stickerIsPremium() && !pack.isEmpty() && belowStorage(message.stickerPath).startsWith("stickers/"_L1 + pack + u'/');
    return isOwn ? ApiConfig::stickerAddress(effect) : QString();
}

QCoro::Task<bool> isAccepted(QCoro::Task<> call)
{
    try {
        co_await call;
        co_return true;
    } catch (const std::exception &) {
        co_return false;
    }
}

} // namespace

bool StickerProvider::hasPack(qint64 packId) const
{
    return std::any_of(m_packs.begin(), m_packs.end(), [packId](const StickerPack &pack) { return pack.id == packId; });
}

std::optional<QList<Sticker>> StickerProvider::stickersOf(qint64 packId) const
{
    const auto found = std::find_if(m_stickers.begin(), m_stickers.end(), [packId](const Fetched &pack) { return pack.packId == packId; });
    return found == m_stickers.end() ? std::nullopt : std::optional(found->stickers);
}

QCoro::Task<> StickerProvider::loadMyPacks()
{
    const Turn session = m_session.current();
    const int question = ++m_asked;
    if (m_packs.isEmpty())
        emit changed();
    qInfo("[StickerProvider] loadMyPacks: fetching...");
    try {
        QList<StickerPack> packs = co_await withLimit(service.getMyPacks(), s_patience);
        if (!session.isCurrent())
            co_return;
        qInfo("[StickerProvider] loadMyPacks: got %lld packs", qlonglong(packs.size()));
        if (question > m_answered) {
            m_answered = question;
            packs.removeIf([&](const StickerPack &pack) { return m_uninstalled.value(pack.id) >= question; });
            m_packs = packs;
        }
    } catch (const ApiException &refusal) {
        qInfo("[StickerProvider] loadMyPacks API error: %s", refusal.what());
    } catch (const std::exception &failure) {
        qInfo("[StickerProvider] loadMyPacks error: %s", failure.what());
    }
    if (session.isCurrent())
        emit changed();
}

QCoro::Task<QList<Sticker>> StickerProvider::loadPackStickers(qint64 packId)
{
    if (const auto known = stickersOf(packId))
        co_return *known;
    if (m_loading.contains(packId))
        co_return {};
    const Turn session = m_session.current();
    m_loading.insert(packId, {});
    qInfo("[StickerProvider] loadPackStickers(%lld): fetching...", packId);
    QList<Sticker> stickers;
    try {
        stickers = co_await withLimit(service.getPackStickers(packId), s_patience);
        if (!session.isCurrent())
            co_return {};
        qInfo("[StickerProvider] loadPackStickers(%lld): got %lld stickers", packId, qlonglong(stickers.size()));
        m_stickers.append({packId, stickers});
    } catch (const std::exception &failure) {
        qInfo("[StickerProvider] loadPackStickers(%lld) error: %s", packId, failure.what());
    }
    if (!session.isCurrent())
        co_return {};
    Deferred<> loading = m_loading.take(packId);
    emit changed();
    loading.resolve();
    co_return stickers;
}

QCoro::Task<bool> StickerProvider::installPack(qint64 packId)
{
    const Turn session = m_session.current();
    const bool isInstalled = co_await isAccepted(service.installPack(packId));
    if (!session.isCurrent())
        co_return isInstalled;
    if (isInstalled)
        co_await loadMyPacks();
    else
        emit changed();
    co_return isInstalled;
}

QCoro::Task<> StickerProvider::uninstallPack(qint64 packId)
{
    const Turn session = m_session.current();
    const bool isGone = co_await isAccepted(service.uninstallPack(packId));
    if (!session.isCurrent())
        co_return;
    if (isGone) {
        m_uninstalled.insert(packId, m_asked);
        m_packs.removeIf([packId](const StickerPack &pack) { return pack.id == packId; });
        m_stickers.removeIf([packId](const Fetched &pack) { return pack.packId == packId; });
    }
    emit changed();
}

void StickerProvider::forgetAccount()
{
    m_session.next();
    m_packs.clear();
    m_stickers.clear();
    const auto loading = std::exchange(m_loading, {});
    emit changed();
    for (Deferred<> end : loading)
        end.resolve();
}

std::optional<Sticker> StickerProvider::stickerForPath(const QString &path) const
{
    if (path.isEmpty())
        return std::nullopt;
    for (const Fetched &pack : m_stickers) {
        for (const Sticker &sticker : pack.stickers) {
            if (sticker.filePath.endsWith(path))
                return sticker;
        }
    }
    return std::nullopt;
}

QCoro::Task<std::optional<Sticker>> StickerProvider::ensureStickerForPath(QString path)
{
    const std::optional<Sticker> known = stickerForPath(path);
    const QStringList parts = path.split(u'/');
    if (known || parts.size() < 2)
        co_return known;
    const std::optional<StickerPack> pack = packForFolder(parts[1]);
    if (!pack)
        co_return std::nullopt;
    const Turn session = m_session.current();
    if (m_loading.contains(pack->id)) {
        const Deferred<> loaded = m_loading.value(pack->id);
        co_await loaded;
    } else {
        co_await loadPackStickers(pack->id);
    }
    co_return session.isCurrent() ? stickerForPath(path) : std::nullopt;
}

// The pack says what its sticker does. Who hasn't installed it knows that from the message alone.
QCoro::Task<QString> StickerProvider::findEffect(MessagePtr message)
{
    const QString path = belowStorage(message->stickerPath);
    const std::optional<Sticker> sticker = co_await ensureStickerForPath(path);
    if (!sticker)
        co_return effectNamedBy(*message);
    co_return sticker->hasEffect() ? sticker->effectUrl() : QString();
}

std::optional<StickerPack> StickerProvider::packForFolder(const QString &folder) const
{
    if (folder.isEmpty())
        return std::nullopt;
    const auto found = std::find_if(m_packs.begin(), m_packs.end(), [&](const StickerPack &pack) { return isOfFolder(pack, folder); });
    return found == m_packs.end() ? std::nullopt : std::optional(*found);
}

// Packs are known by the outside set they came from, else by a name like it. A folder without Latin letters is like none:
// it would be taken for any pack with a Russian name.
bool StickerProvider::isOfFolder(const StickerPack &pack, const QString &folder) const
{
    if (!pack.tgName.isNull() && pack.tgName.toLower() == folder.toLower())
        return true;
    const QString name = latinLettersAndDigits(folder);
    if (!name.isEmpty() && latinLettersAndDigits(pack.name).contains(name))
        return true;
    const QList<Sticker> stickers = stickersOf(pack.id).value_or(QList<Sticker>());
    return std::any_of(stickers.begin(), stickers.end(), [&](const Sticker &sticker) { return sticker.filePath.contains(folder); });
}
