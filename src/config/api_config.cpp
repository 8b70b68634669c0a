#include "api_config.h"

using namespace Qt::Literals::StringLiterals;

namespace {

std::optional<ApiConfig> s_current;

QString below(const QString &base, const QString &path)
{
    if (path.isEmpty())
        return {};
    return path.startsWith("http"_L1) ? path : base + u'/' + path;
}

} // namespace

const ApiConfig &ApiConfig::current()
{
    if (!s_current)
        s_current = fromEnvironment(QProcessEnvironment::systemEnvironment());
    return *s_current;
}

void ApiConfig::setCurrent(const ApiConfig &config)
{
    s_current = config;
}

ApiConfig ApiConfig::fromEnvironment(const QProcessEnvironment &environment)
{
    const auto address = [&environment](const QString &name, const QString &otherwise) {
        QString set = environment.value(name).trimmed();
        while (set.endsWith(u'/'))
            set.chop(1);
        return set.isEmpty() ? otherwise : set;
    };
    ApiConfig config;
    config.serviceOrigin = address(u"KOLTA_SERVICE"_s, u"https://kolta.example"_s);
    config.baseUrl = address(u"KOLTA_API_URL"_s, config.serviceOrigin + "/api"_L1);
    config.storageUrl = address(u"KOLTA_MEDIA_URL"_s, config.serviceOrigin + "/media"_L1);
    config.stickerUrl = address(u"KOLTA_STORAGE_URL"_s, config.serviceOrigin + "/storage"_L1);
    config.updateFeedUrl = address(u"KOLTA_UPDATE_FEED_URL"_s, config.serviceOrigin + "/versions.json"_L1);
    config.termsUrl = address(u"KOLTA_TERMS_URL"_s, config.serviceOrigin + "/terms"_L1);
    const QString socketOrigin = "ws"_L1 + config.serviceOrigin.mid(4);     // http gives ws, https gives wss
    config.socketUrl = address(u"KOLTA_SOCKET_URL"_s, socketOrigin + "/app"_L1);
    config.socketKey = environment.value(u"KOLTA_SOCKET_KEY"_s, u"kolta"_s);
    config.publicDomain = address(u"KOLTA_PUBLIC_DOMAIN"_s, config.serviceOrigin.section(u"://"_s, 1));
    return config;
}

QString ApiConfig::mediaAddress(const QString &path)
{
    return below(current().storageUrl, path);
}

QString ApiConfig::stickerAddress(const QString &path)
{
    return below(current().stickerUrl, path);
}
