#pragma once

#include "service/http/form.h"
#include "service/world/world.h"

namespace standin {

struct File
{
    Id id = 0;
    QString path;                       // below /media
    Upload content;

    const QByteArray &data() const { return content.data; }
};

// All files of the service: attachments, avatars, stickers. Served whole or by range.
class Files
{
public:
    explicit Files(World &world);

    const File &add(const Upload &content, const QString &folder = "files");
    void put(const QString &address, const QByteArray &data, const QString &type);   // "/storage/stickers/a/1.webp"
    const File *byHash(const QByteArray &sha256) const;
    const File *byId(Id id) const;

    qint64 free(Id owner) const;                        // of a person, a group or a channel
    void setFree(Id owner, qint64 bytes) { m_free[owner] = bytes; }
    void take(Id owner, qint64 bytes);                  // refuses when the storage is full
    void giveBack(Id owner, qint64 bytes) { take(owner, -bytes); }
    void remove(const QString &address, Id owner);      // with the room that it took

private:
    Answer serve(const Request &request) const;
    void addStorageCalls(Router &router);

    World &m_world;
    std::map<QString, File> m_files;                    // by address below the root
    QHash<QByteArray, QString> m_byHash;
    QHash<Id, qint64> m_free;
};

}
