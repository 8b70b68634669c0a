#pragma once

#include "providers/chat/messages/message_order.h"
#include "services/account/account_part.h"
#include "services/emoji/sticker_service.h"
#include "utils/deferred.h"
#include "utils/turns.h"

#include <QHash>
#include <QObject>

#include <optional>

// The sticker packs that the signed-in account has installed, and the stickers of those that were asked for. Nothing here
// fails: what the service refuses or can't tell leaves all as it was.
class StickerProvider : public QObject, public AccountPart
{
    Q_OBJECT

public:
    explicit StickerProvider(ApiService &api) : service(api) {}

    const QList<StickerPack> &packs() const { return m_packs; }             // in the service's order
    bool hasPack(qint64 packId) const;
    std::optional<QList<Sticker>> stickersOf(qint64 packId) const;          // none until they were fetched

    QCoro::Task<> loadMyPacks();                                            // asks each time
    QCoro::Task<QList<Sticker>> loadPackStickers(qint64 packId);            // empty at once while they are being fetched
    QCoro::Task<bool> installPack(qint64 packId);                           // whether the service has done it
    QCoro::Task<> uninstallPack(qint64 packId);
    void forgetAccount() override;                              // another account follows

    // By the path that a message carries. The second one may fetch the stickers of one installed pack.
    std::optional<Sticker> stickerForPath(const QString &path) const;
    QCoro::Task<std::optional<Sticker>> ensureStickerForPath(QString path);
    QCoro::Task<QString> findEffect(MessagePtr message);                    // of its sticker; null without one
    std::optional<StickerPack> packForFolder(const QString &folder) const;  // the second part of such a path

    StickerService service;

signals:
    void changed();

private:
    struct Fetched
    {
        qint64 packId = 0;
        QList<Sticker> stickers;
    };
    bool isOfFolder(const StickerPack &pack, const QString &folder) const;

    QList<StickerPack> m_packs;
    QList<Fetched> m_stickers;                              // in the order in which they came
    QHash<qint64, Deferred<>> m_loading;                    // packs whose stickers are being fetched
    int m_asked = 0;                                        // how often for the packs
    int m_answered = 0;                                     // which of these told what there is now
    QHash<qint64, int> m_uninstalled;                       // packs, with m_asked: earlier questions don't know it
    Turns m_session;
};
