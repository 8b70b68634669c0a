#pragma once

#include "models/sticker_pack.h"

// How many stickers were chosen from each pack, as an account keeps it: "12=5&3=1".
class PackUsage
{
public:
    explicit PackUsage(const QString &text);                // what isn't a pair is left out

    QString text() const;
    void add(qint64 packId);                                // one more
    QList<StickerPack> sorted(QList<StickerPack> packs) const;      // most used first, else in their order

private:
    qint64 &countOf(const QString &pack);

    QList<std::pair<QString, qint64>> m_counts;             // in the order in which packs were first used
};
