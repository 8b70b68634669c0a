#pragma once

#include "platform/photos/photo_library.h"
#include "utils/turns.h"

#include <QAbstractListModel>
#include <QtQml/qqmlregistration.h>

// A photo or video of the user's as a tile.
struct AssetTile
{
    Q_GADGET
    QML_VALUE_TYPE(assetTile)
    Q_PROPERTY(QString id READ id CONSTANT)
    Q_PROPERTY(bool isVideo READ isVideo CONSTANT)

public:
    PhotoAsset asset;

    QString id() const { return asset.id; }
    bool isVideo() const { return asset.type == PhotoAsset::Video; }
    bool operator==(const AssetTile &) const = default;
};

// The photos and videos of an album as far as they are loaded. Its rows are those behind the first four, which have
// places of their own.
class AssetList : public QAbstractListModel
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to a picker")
    Q_PROPERTY(QVariantList first READ first NOTIFY changed)

public:
    explicit AssetList(PhotoLibrary &library) : m_library(library) {}

    QCoro::Task<> show(PhotoAlbum album);               // until its first page is there
    QCoro::Task<> loadMore();

    QVariantList first() const;
    int rowCount(const QModelIndex &parent = {}) const override;
    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override { return {{Qt::UserRole, "tile"}}; }

signals:
    void changed();

private:
    QCoro::Task<> loadPage(int page);

    PhotoLibrary &m_library;
    PhotoAlbum m_album;
    QList<PhotoAsset> m_assets;
    int m_page = 0;
    int m_totalCount = 0;
    bool m_isLoading = false;
    Turns m_albums;
};
