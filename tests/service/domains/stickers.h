#pragma once

#include "service/world/world.h"

namespace standin {

// Sticker packs, and outside sets that become packs when somebody imports them.
class Stickers
{
public:
    enum Import { Works, Fails, GivesNoPack };

    explicit Stickers(World &world);

    // `type`: "static", "animated" (every fourth sticker is a premium one) or "video"
    Id addPack(const QString &name, const QString &folder, const QString &type, int count);
    void install(Id pack, Id user) { m_installed[user] << pack; }
    void setForAdults(Id pack) { m_packs.at(pack).isForAdults = true; }
    bool isForAdults(const QString &path) const;
    QJsonObject sticker(Id pack, int index) const;
    QString path(Id pack, int index) const;             // as a message carries it

    Import import = Works;

private:
    struct Pack
    {
        Id id = 0;
        QString name;
        QString folder;
        QString type;
        int count = 0;
        Id firstSticker = 0;                            // the others follow it
        int progress = 100;                             // -1 = failed
        bool isForAdults = false;
    };

    QJsonObject record(const Pack &pack) const;
    QJsonArray stickers(const Pack &pack) const;
    QJsonArray catalog() const;
    QJsonObject startImport(const Call &call);
    const Pack &pack(const Call &call) const;

    World &m_world;
    std::map<Id, Pack> m_packs;
    QHash<Id, QList<Id>> m_installed;                   // packs by user, in their order
};

}
