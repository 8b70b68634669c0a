/*
 * Maps each call to one request on the sticker pack routes and its answer to records, plain
 * objects or nothing, and keeps no state in between. An outside set goes through importPack, then
 * importStatus with the id from that answer until it is ready, then installPack.
 */
#include "sticker_service.h"

#include "services/transport/api_service.h"
#include "services/transport/call_answers.h"

namespace {

QString packPath(qint64 packId, const char *rest)
{
    // The slash after the id is added here, so rest comes without one: 12 and "stickers" give
    // "/sticker-packs/12/stickers".
    return QStringLiteral("/sticker-packs/%1/").arg(packId) + QLatin1String(rest);
}

} // namespace

QCoro::Task<QList<StickerPack>> StickerService::getMyPacks()
{
    const QJsonValue answer = co_await m_api.get("/sticker-packs/my");
    co_return json::records<StickerPack>(listInAnswer(answer));
}

QCoro::Task<QList<QJsonObject>> StickerService::getCatalog()
{
    const QJsonValue answer = co_await m_api.get("/sticker-packs/catalog");
    co_return json::objects(listInAnswer(answer));
}

QCoro::Task<QList<Sticker>> StickerService::getPackStickers(qint64 packId)
{
    const QJsonValue answer = co_await m_api.get(packPath(packId, "stickers"));
    co_return json::records<Sticker>(listInAnswer(answer));
}

QCoro::Task<> StickerService::installPack(qint64 packId)
{
    // No coroutine of its own: the task that doneWith makes is handed on to the caller.
    return doneWith(m_api.post(packPath(packId, "install")));
}

QCoro::Task<> StickerService::uninstallPack(qint64 packId)
{
    return doneWith(m_api.remove(packPath(packId, "uninstall")));
}

QCoro::Task<QJsonObject> StickerService::importPack(QString tgName)
{
    return objectOf(m_api.post("/sticker-packs/import", QJsonObject{{"tg_name", tgName}}));
}

QCoro::Task<QJsonObject> StickerService::importStatus(qint64 packId)
{
    return objectOf(m_api.get(packPath(packId, "import-status")));
}
