#include "dead_media_urls.h"

#include "clock.h"
#include "config/api_config.h"

#include <QHash>
#include <QUrl>

using namespace std::chrono_literals;

namespace {

QHash<QString, QDateTime> &deadUntil()
{
    static QHash<QString, QDateTime> paths;
    return paths;
}

// Null unless the address names a file. With its host and port: many have a "/favicon.ico".
QString readFilePath(const QString &url)
{
    const QUrl address(url);
    if (address.hasQuery() && url.startsWith(ApiConfig::current().staticMapUrl + QLatin1String("/1.x/?")))
        return url;                                         // a picture of a map is named by its query
    const QString path = address.path();
    return !address.isValid() || path.isEmpty() || path.endsWith(u'/') ? QString() : address.authority() + path;
}

// Long lists ask for the pictures of thousands of people at each letter of a search, and addresses take long to read.
QString filePathOf(const QString &url)
{
    constexpr qsizetype most = 20'000;
    static QHash<QString, QString> known;
    if (url.contains(u'?'))
        return readFilePath(url);
    if (const auto path = known.constFind(url); path != known.cend())
        return *path;
    if (known.size() >= most)
        known.clear();
    return *known.insert(url, readFilePath(url));
}

} // namespace

bool DeadMediaUrls::shouldSkip(const QString &url)
{
    const QString path = filePathOf(url);
    if (path.isNull())
        return true;
    const auto found = deadUntil().constFind(path);
    if (found == deadUntil().cend())
        return false;
    if (*found > Clock::current().now())
        return true;
    deadUntil().erase(found);
    return false;
}

void DeadMediaUrls::markDead(const QString &url)
{
    const QString path = filePathOf(url);
    if (path.isNull())
        return;
    const milliseconds rest = path.contains(QLatin1String("avatar"), Qt::CaseInsensitive) ? 30min : 2min;
    deadUntil().insert(path, Clock::current().now().addMSecs(rest.count()));
}

void DeadMediaUrls::forget(const QString &url)
{
    deadUntil().remove(filePathOf(url));
}

QString DeadMediaUrls::avatarUrl(const QString &pathOrAddress)
{
    const QString url = ApiConfig::mediaAddress(pathOrAddress.trimmed());
    return url.isEmpty() || shouldSkip(url) ? QString() : url;
}
