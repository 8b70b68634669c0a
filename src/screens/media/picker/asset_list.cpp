/*
 * Loads an album page by page and hands it out in two parts: first() gives the leading assets, the
 * model's rows give the rest. show() starts a new turn and loads page 0, loadMore() asks for the
 * page after the last one that arrived. A load whose turn has passed returns without changing
 * anything, so a slow answer for the former album can't mix with the new one.
 */
#include "asset_list.h"

// Row numbers and asset numbers differ by `apart`: row 0 is asset 4.
static constexpr int pageSize = 80, apart = 4;

QCoro::Task<> AssetList::show(PhotoAlbum album)
{
    m_albums.next();
    m_album = album;
    m_page = 0;
    return loadPage(0);
}

QCoro::Task<> AssetList::loadMore()
{
    // Before the first page both numbers are 0, so this does nothing then either.
    if (m_isLoading || m_assets.size() >= m_totalCount)
        co_return;
    co_await loadPage(m_page + 1);
}

QCoro::Task<> AssetList::loadPage(int page)
{
    const Turn turn = m_albums.current();
    m_isLoading = true;
    const int count = co_await m_library.count(m_album);
    if (!turn.isCurrent())
        co_return;
    // Page 2 starts at asset 160.
    const QList<PhotoAsset> assets = co_await m_library.assets(m_album, page * pageSize, pageSize);
    if (!turn.isCurrent())
        co_return;
    m_isLoading = false;
    m_totalCount = count;
    // Set only once the page is there, so a page that didn't arrive isn't skipped.
    m_page = page;
    if (page == 0) {
        beginResetModel();
        m_assets = assets;
        endResetModel();
    } else if (!assets.isEmpty()) {
        const int before = rowCount();
        // With 80 assets there are 76 rows, so 80 more become rows 76 to 155. The range must be
        // announced before the list grows.
        beginInsertRows({}, before, before + int(assets.size()) - 1);
        m_assets += assets;
        endInsertRows();
    }
    emit changed();
}

QVariantList AssetList::first() const
{
    QVariantList tiles;
    for (const PhotoAsset &asset : m_assets.first(std::min<qsizetype>(apart, m_assets.size())))
        tiles.append(QVariant::fromValue(AssetTile{asset}));
    return tiles;
}

int AssetList::rowCount(const QModelIndex &parent) const
{
    // An album of three assets has no rows, not -1.
    return parent.isValid() ? 0 : std::max(0, int(m_assets.size()) - apart);
}

QVariant AssetList::data(const QModelIndex &index, int role) const
{
    if (role != Qt::UserRole || !checkIndex(index, CheckIndexOption::IndexIsValid))
        return {};
    return QVariant::fromValue(AssetTile{m_assets[index.row() + apart]});
}
