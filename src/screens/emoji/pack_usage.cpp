#include "pack_usage.h"

PackUsage::PackUsage(const QString &text)
{
    for (const QString &pair : text.split(u'&')) {
        const QStringList parts = pair.split(u'=');
        if (parts.size() == 2)
            countOf(parts[0]) = parts[1].toLongLong();
    }
}

qint64 &PackUsage::countOf(const QString &pack)
{
    const auto known = std::find_if(m_counts.begin(), m_counts.end(), [&](const auto &count) { return count.first == pack; });
    return known == m_counts.end() ? m_counts.emplaceBack(pack, 0).second : known->second;
}

QString PackUsage::text() const
{
    QStringList pairs;
    for (const auto &[pack, count] : m_counts)
        pairs.append(QStringLiteral("%1=%2").arg(pack).arg(count));
    return pairs.join(u'&');
}

void PackUsage::add(qint64 packId)
{
    ++countOf(QString::number(packId));
}

QList<StickerPack> PackUsage::sorted(QList<StickerPack> packs) const
{
    QHash<qint64, qint64> counts;
    for (const auto &[pack, count] : m_counts)
        counts.insert(pack.toLongLong(), count);
    std::stable_sort(packs.begin(), packs.end(), [&](const StickerPack &one, const StickerPack &other) {
        return counts.value(one.id) > counts.value(other.id);
    });
    return packs;
}
