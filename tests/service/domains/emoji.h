#pragma once

#include "service/world/world.h"

namespace standin {

// Packs of custom emoji, the status that one of them makes, and the animations of ordinary reactions.
class Emoji
{
public:
    explicit Emoji(World &world);

    enum Kind { Still, Film, Moving, Lines };           // lines take the colour of the text around them
    Id addPack(const QString &name, const QStringList &emojis, Kind kind = Still);
    void install(Id pack, Id user) { m_packs.at(pack).installedBy << user; }
    QJsonObject emoji(Id pack, int index) const;        // its record
    void wear(Id user, const QJsonObject &status);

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
        Kind kind = Still;
        QList<Item> items;
        QSet<Id> installedBy;
    };

    QJsonArray animations() const;
    QJsonObject record(const Pack &pack, Id viewer, bool isWhole) const;
    QJsonObject itemRecord(const Pack &pack, const Item &item) const;
    QJsonArray search(const Call &call) const;
    QJsonObject setStatus(const Call &call);
    Pack &pack(const Call &call);

    World &m_world;
    std::map<Id, Pack> m_packs;
    QHash<Id, Deadlines::Handle> m_ends;                // of statuses
};

}
