#pragma once

#include "files.h"

namespace standin {

// What people change about themselves: name, pictures, email.
class Profile
{
public:
    explicit Profile(World &world);

    void setAvatar(Id user, const QString &path);
    void addPhoto(Id user, const File &file) { m_photos[user] << Photo{file.id, file.path}; }

private:
    struct Photo
    {
        Id id;
        QString path;
    };

    Answer change(const Call &call);
    void addPhotos(Router &router);
    void addEmail(Router &router);
    QJsonArray photos(Id user) const;
    Photo takePhoto(const Call &call);
    void showMain(Id user);

    World &m_world;
    QHash<Id, QList<Photo>> m_photos;                   // the main one first
    QHash<Id, std::pair<QString, QString>> m_emails;    // the new address and its code
};

}
