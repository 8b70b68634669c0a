#pragma once

#include "asset_list.h"

// What is seen of a photo or video in the list.
class AssetThumbnail : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(AssetTile tile MEMBER m_tile WRITE setTile NOTIFY changed)
    Q_PROPERTY(QString path MEMBER m_path NOTIFY changed)               // of a picture; null until there is one
    Q_PROPERTY(QString duration MEMBER m_duration NOTIFY changed)       // "01:15"; null for a photo

public:
    using QObject::QObject;

    void setTile(const AssetTile &tile);

signals:
    void changed();

private:
    QCoro::Task<> loadPicture();
    QCoro::Task<> loadDuration();

    AssetTile m_tile;
    QString m_path;
    QString m_duration;
    Turns m_turns;
};

// An album in the choice of albums.
class AlbumCover : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString albumId MEMBER m_albumId WRITE setAlbumId NOTIFY changed)
    Q_PROPERTY(int count MEMBER m_count NOTIFY changed)
    Q_PROPERTY(QString path MEMBER m_path NOTIFY changed)

public:
    using QObject::QObject;

    void setAlbumId(const QString &id);

signals:
    void changed();

private:
    QCoro::Task<> load();

    QString m_albumId;
    QString m_path;
    int m_count = 0;
    Turns m_turns;
};
