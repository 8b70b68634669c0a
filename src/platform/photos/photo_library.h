#pragma once

#include <QCoroTask>
#include <QList>
#include <QString>

#include <chrono>
#include <functional>
#include <optional>

// A photo or video that the user has.
struct PhotoAsset
{
    enum Type { Other, Image, Video, Audio };

    QString id;
    Type type = Image;

    bool operator==(const PhotoAsset &) const = default;
};

struct PhotoAlbum
{
    QString id;
    QString name;                           // may be empty

    bool operator==(const PhotoAlbum &) const = default;
};

// The user's photos and videos, the newest first. All of these may throw.
class PhotoLibrary
{
public:
    enum Access { Authorised, Limited, Refused };
    using Progress = std::function<void(double)>;       // 0 to 1

    virtual ~PhotoLibrary() = default;

    virtual QCoro::Task<Access> requestAccess() = 0;
    virtual void openSettings() = 0;        // where the user can give it
    virtual QCoro::Task<QList<PhotoAlbum>> albums() = 0;                                // the first is shown first
    virtual QCoro::Task<int> count(PhotoAlbum album) = 0;
    virtual QCoro::Task<QList<PhotoAsset>> assets(PhotoAlbum album, int from, int count) = 0;
    virtual QCoro::Task<QString> thumbnail(PhotoAsset asset) = 0;                       // a picture file; null without one
    virtual QCoro::Task<std::chrono::seconds> duration(PhotoAsset video) = 0;           // 0 = nobody knows
    virtual QCoro::Task<bool> isOnDevice(PhotoAsset asset) = 0;                         // else it has to be fetched
    virtual QCoro::Task<QString> file(PhotoAsset asset, Progress progress) = 0;         // its path; null without one
    virtual QString folderFor(PhotoAsset::Type type) const = 0;                         // what is copied there joins the library
};
