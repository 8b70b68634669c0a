#pragma once

#include "models/sticker.h"
#include "models/sticker_pack.h"

#include <QCoroTask>

class ApiService;

// The REST calls of sticker packs. They throw what ApiService throws, and JsonError for an answer that is not what it
// should be.
class StickerService
{
public:
    explicit StickerService(ApiService &api) : m_api(api) {}

    QCoro::Task<QList<StickerPack>> getMyPacks();
    QCoro::Task<QList<QJsonObject>> getCatalog();               // also outside sets that are no packs yet
    QCoro::Task<QList<Sticker>> getPackStickers(qint64 packId);
    QCoro::Task<> installPack(qint64 packId);
    QCoro::Task<> uninstallPack(qint64 packId);

    // By the name of the outside set or the folder of a pack. "pack_id", and "status": "ready" when it can be installed.
    QCoro::Task<QJsonObject> importPack(QString tgName);
    QCoro::Task<QJsonObject> importStatus(qint64 packId);       // "status": "ready", "error" or another; "progress": 0 to 100

private:
    ApiService &m_api;
};
