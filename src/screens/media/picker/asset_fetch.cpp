/*
 * Turns a list of assets into file paths, one after another, and publishes title, icon and
 * progress meanwhile. fetch() opens a new run, asks areOnDevice() whether the user needs to see
 * the wait, then awaits fileOf() for each asset. A newer fetch() and cancel() both start another
 * run, so the older one finds itself out of date after its next co_await and returns nullopt
 * without touching the shared members again.
 */
#include "asset_fetch.h"

#include "texts/interface_text.h"
#include "utils/waiting.h"

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

AssetFetch::Kind AssetFetch::kind() const
{
    const auto videos = std::count_if(m_assets.begin(), m_assets.end(), [](const PhotoAsset &asset) { return asset.type == PhotoAsset::Video; });
    // An empty list counts as Photos, because the first test wins.
    return videos == 0 ? Photos : videos == m_assets.size() ? Videos : Mixed;
}

QString AssetFetch::title() const
{
    if (m_assets.size() > 1)
        return fixedText<"fetchingOneOf">().arg(m_index + 1).arg(m_assets.size());
    return kind() == Videos ? fixedText<"fetchingVideo">() : fixedText<"fetchingPhoto">();
}

QString AssetFetch::icon() const
{
    // The order must be that of Kind: Photos, Videos, Mixed.
    static const QString icons[] = {u"image"_s, u"videocam"_s, u"perm_media"_s};
    return icons[kind()];
}

QCoro::Task<bool> AssetFetch::areOnDevice(QList<PhotoAsset> assets)
{
    const Turn run = m_runs.current();
    for (const PhotoAsset &asset : std::as_const(assets)) {
        bool isThere = false;
        try {
            isThere = co_await m_library.isOnDevice(asset);
        } catch (const std::exception &) {          // then it is fetched
        }
        // One missing asset settles the answer. The false of an outdated run isn't used, as
        // fetch() checks the run before it looks at the answer.
        if (!isThere || !run.isCurrent())
            co_return false;
    }
    co_return true;
}

QCoro::Task<QString> AssetFetch::fileOf(PhotoAsset asset, PhotoLibrary::Progress progress)
{
    try {
        // Each asset has 60 seconds of its own. An error ends as a null string, which makes
        // fetch() skip this asset and go on with the next.
        co_return co_await withLimit(m_library.file(asset, progress), 60s);
    } catch (const std::exception &error) {
        qWarning("[CustomMediaPicker] a file was left out: %s", error.what());
    }
    co_return QString();
}

QCoro::Task<std::optional<QStringList>> AssetFetch::fetch(QList<PhotoAsset> assets)
{
    const Turn run = m_runs.next();
    const bool areThere = co_await areOnDevice(assets);
    if (!run.isCurrent())
        co_return std::nullopt;
    m_assets = assets;
    m_isShown = !areThere;
    QStringList files;
    // The counter is a member because title() reads it: at 1 of three assets it gives 2 and 3 to
    // the text.
    for (m_index = 0; m_index < assets.size(); ++m_index) {
        m_progress = 0;
        emit changed();
        const PhotoLibrary::Progress progress = [this, run, index = m_index](double progress) {
            // A late report for an asset that is already done would otherwise move the progress of
            // the next one.
            if (!run.isCurrent() || m_index != index)
                return;
            m_progress = std::clamp(progress, 0.0, 1.0);
            emit changed();
        };
        const QString file = co_await fileOf(assets[m_index], progress);
        if (!run.isCurrent())
            co_return std::nullopt;
        if (!file.isNull())
            files.append(file);
    }
    m_isShown = false;
    emit changed();
    co_return files;
}

void AssetFetch::cancel()
{
    m_runs.next();
    m_isShown = false;
    emit changed();
}
