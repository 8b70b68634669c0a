#include "media_key.h"

#include "config/api_config.h"

#include <QUrl>

QString mediaKeyOf(const QString &address)
{
    const QString path = ApiConfig::isOfService(address) ? QUrl(address).path() : QString();
    return path.isEmpty() || path.endsWith(u'/') ? address : path;      // maps differ by their query alone
}
