#include "api_config.h"

using namespace Qt::Literals::StringLiterals;

namespace {

#if defined(Q_OS_WIN)
constexpr auto s_platform = "windows"_L1;
#elif defined(Q_OS_MACOS)
constexpr auto s_platform = "macos"_L1;
#else
constexpr auto s_platform = "linux"_L1;
#endif

// The settings of one environment.
class Settings
{
public:
    explicit Settings(const QProcessEnvironment &environment) : m_environment(environment) {}

    QString text(QLatin1String name, const QString &otherwise = {}) const
    {
        const QString set = m_environment.value(name).trimmed();
        return set.isEmpty() ? otherwise : set;
    }

    QString address(QLatin1String name, const QString &otherwise) const
    {
        QString set = text(name, otherwise);
        while (set.endsWith(u'/'))
            set.chop(1);
        return set;
    }

private:
    const QProcessEnvironment &m_environment;
};

bool isAbsolute(const QString &address)
{
    return address.startsWith("http"_L1);
}

QString below(const QString &base, const QString &path)
{
    return path.isEmpty() || isAbsolute(path) ? path : base + u'/' + path;
}

// "https://host:port", letter for letter.
QStringView originOf(QStringView address)
{
    const qsizetype host = address.indexOf(u"://") + 3;
    return address.left(address.indexOf(u'/', host));
}

} // namespace

static ApiConfig &inUse()
{
    static ApiConfig config = ApiConfig::fromEnvironment(QProcessEnvironment::systemEnvironment());
    return config;
}

const ApiConfig &ApiConfig::current()
{
    return inUse();
}

void ApiConfig::setCurrent(const ApiConfig &config)
{
    inUse() = config;
}

ApiConfig ApiConfig::fromEnvironment(const QProcessEnvironment &environment)
{
    const Settings settings(environment);
    ApiConfig config;
    config.serviceOrigin = settings.address("KOLTA_SERVICE"_L1, u"https://kolta.example"_s);
    if (!isAbsolute(config.serviceOrigin))
        config.serviceOrigin.prepend("https://"_L1);
    config.baseUrl = settings.address("KOLTA_API_URL"_L1, config.serviceOrigin + "/api"_L1);
    config.storageUrl = settings.address("KOLTA_MEDIA_URL"_L1, config.serviceOrigin + "/media"_L1);
    config.stickerUrl = settings.address("KOLTA_STORAGE_URL"_L1, config.serviceOrigin + "/storage"_L1);
    const QString socketOrigin = "ws"_L1 + config.serviceOrigin.mid(4);     // http gives ws, https gives wss
    config.socketUrl = settings.address("KOLTA_SOCKET_URL"_L1, socketOrigin + "/app"_L1);
    config.socketKey = settings.text("KOLTA_SOCKET_KEY"_L1, u"kolta"_s);
    config.webUrl = settings.address("KOLTA_WEB_URL"_L1, config.serviceOrigin);
    config.updateFeedUrl = settings.address("KOLTA_UPDATE_FEED_URL"_L1, config.webUrl + "/versions.json"_L1);
    config.updatePlatform = settings.text("KOLTA_UPDATE_PLATFORM"_L1, s_platform);
    config.updateKey = settings.text("KOLTA_UPDATE_KEY"_L1, {});
    config.termsUrl = settings.address("KOLTA_TERMS_URL"_L1, config.webUrl + "/terms"_L1);
    config.publicDomain = settings.address("KOLTA_PUBLIC_DOMAIN"_L1, config.webUrl.section(u"://"_s, 1));

    config.emojiImageUrl = settings.address("KOLTA_EMOJI_IMAGE_URL"_L1, u"https://cdn.jsdelivr.net"_s);
    config.staticMapUrl = settings.address("KOLTA_STATIC_MAP_URL"_L1, u"https://static-maps.yandex.ru"_s);
    config.mapsPageUrl = settings.address("KOLTA_MAPS_PAGE_URL"_L1, u"https://yandex.ru"_s);
    config.geocoderUrl = settings.address("KOLTA_GEOCODER_URL"_L1, u"https://photon.komoot.io"_s);
    config.geocoderUserAgent = settings.text("KOLTA_GEOCODER_AGENT"_L1, u"KOLTA/2.2 (%1)"_s.arg(config.publicDomain));

    config.pushApiKey = settings.text("KOLTA_PUSH_API_KEY"_L1);
    config.pushAppId = settings.text("KOLTA_PUSH_APP_ID"_L1);
    config.pushSenderId = settings.text("KOLTA_PUSH_SENDER_ID"_L1);
    config.pushProjectId = settings.text("KOLTA_PUSH_PROJECT_ID"_L1);
    config.pushStorageBucket = settings.text("KOLTA_PUSH_STORAGE_BUCKET"_L1);
    config.pushBundleId = settings.text("KOLTA_PUSH_BUNDLE_ID"_L1);

    config.makerCredit = settings.text("KOLTA_MAKER_CREDIT"_L1, u"Kolta Team"_s);
    config.makerUrl = settings.address("KOLTA_MAKER_URL"_L1, config.webUrl);
    config.supportEmail = settings.text("KOLTA_SUPPORT_EMAIL"_L1, u"support@kolta.example"_s);
    config.rightsNotice = settings.text("KOLTA_RIGHTS_NOTICE"_L1, u"© %1 Kolta Messenger"_s);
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

QString ApiConfig::storyAddress(const QString &path)
{
    return path.startsWith(u'/') ? current().serviceOrigin + path : mediaAddress(path);
}

bool ApiConfig::isOfService(const QString &address)
{
    const ApiConfig &config = current();
    const QString *const own[] = {&config.serviceOrigin, &config.storageUrl, &config.stickerUrl, &config.baseUrl, &config.webUrl};
    return std::any_of(std::begin(own), std::end(own), [&](const QString *base) { return originOf(address) == originOf(*base); });
}
