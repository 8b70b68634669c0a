#pragma once

#include "service/world/world.h"

namespace standin {

// Packs of custom emoji, the status that one of them makes, and the animations of ordinary reactions.
class Emoji
{
public:
    explicit Emoji(World &world);

    Id addPack(const QString &name, const QStringList &emojis);

private:
    struct Item
    {
        Id id = 0;
        QString emoji;
        QStringList keywords;
    };
    struct Pack
    {
        Id id = 0;
        QString name;
        QList<Item> items;
        QSet<Id> installedBy;
    };

    QJsonArray animations() const;
    QJsonObject record(const Pack &pack, Id viewer, bool isWhole) const;
    QJsonObject itemRecord(const Pack &pack, const Item &item) const;
    QJsonArray search(const Call &call) const;
    QJsonObject setStatus(const Call &call);
    void wear(Id user, const QJsonObject &status);
    Pack &pack(const Call &call);

    World &m_world;
    std::map<Id, Pack> m_packs;
    QHash<Id, Deadlines::Handle> m_ends;                // of statuses
};

}
