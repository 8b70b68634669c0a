#include "download_rules.h"

#include "config/api_config.h"
#include "http_message.h"
#include "utils/emoji.h"
#include "utils/turnstile.h"

#include <QCoreApplication>
#include <QHostInfo>
#include <QNetworkInterface>
#include <QNetworkProxyFactory>
#include <QtEndian>

using namespace Qt::Literals::StringLiterals;

namespace {

// The IPv4 address that an IPv6 one stands for, in each of the ways in which one can.
std::optional<QHostAddress> embeddedIpv4(const QHostAddress &address)
{
    const Q_IPV6ADDR bytes = address.toIPv6Address();
    const auto at = [&bytes](int place) { return QHostAddress(qFromBigEndian<quint32>(bytes.c + place)); };
    if (address.isInSubnet(QHostAddress(u"2002::"_s), 16))                  // 6to4
        return at(2);
    for (const auto &prefix : {u"::"_s, u"::ffff:0:0"_s, u"::ffff:0:0:0"_s, u"64:ff9b::"_s}) {
        if (address.isInSubnet(QHostAddress(prefix), 96))
            return at(12);
    }
    return std::nullopt;
}

// Public addresses, too, lead to this machine or to its neighbours, past the wall before them.
bool isNear(const QHostAddress &address, const QList<QNetworkInterface> &interfaces)
{
    return std::any_of(interfaces.begin(), interfaces.end(), [&](const QNetworkInterface &interface) {
        const bool hasNeighbours = !interface.flags().testFlag(QNetworkInterface::IsPointToPoint);
        const auto entries = interface.addressEntries();
        return std::any_of(entries.begin(), entries.end(), [&](const QNetworkAddressEntry &own) {
            return address == own.ip() || (hasNeighbours && address.isInSubnet(own.ip(), own.prefixLength()));
        });
    });
}

bool isPublic(const QHostAddress &address, const QList<QNetworkInterface> &interfaces)
{
    using Subnets = QList<std::pair<QHostAddress, int>>;
    const auto parsed = [](std::initializer_list<const char *> texts) {
        Subnets subnets;
        for (const char *text : texts)
            subnets.append(QHostAddress::parseSubnet(QLatin1String(text)));
        return subnets;
    };
    static const Subnets ipv4 = parsed({"0.0.0.0/8", "10.0.0.0/8", "100.64.0.0/10", "127.0.0.0/8", "169.254.0.0/16",
                                        "172.16.0.0/12", "192.0.0.0/24", "192.168.0.0/16", "224.0.0.0/3"});
    static const Subnets ipv6 = parsed({"64:ff9b:1::/48", "fc00::/7", "fe80::/10", "fec0::/10", "ff00::/8"});
    const bool isIpv4 = address.protocol() == QAbstractSocket::IPv4Protocol;
    if (const auto embedded = isIpv4 ? std::nullopt : embeddedIpv4(address))
        return isPublic(*embedded, interfaces);
    const Subnets &closed = isIpv4 ? ipv4 : ipv6;
    return std::none_of(closed.begin(), closed.end(), [&](const auto &subnet) { return address.isInSubnet(subnet); })
        && !isNear(address, interfaces);
}

QCoro::Task<QHostInfo> lookUp(QString host)
{
    static Turnstile &line = *new Turnstile(10);            // Qt looks up twenty at once: the service's name finds room beside those that hang
    const Turnstile::Pass place = co_await line.enter();
    Deferred<QHostInfo> answer;
    QHostInfo::lookupHost(host, qApp, [answer](const QHostInfo &info) mutable { answer.resolve(info); });
    co_return co_await answer;
}

// Where a proxy asks, names may be known to it alone.
bool hasProxy(const QUrl &url)
{
    return QNetworkProxyFactory::proxyForQuery(QNetworkProxyQuery(url)).value(0).type() != QNetworkProxy::NoProxy;
}

} // namespace

bool isConfigured(const QUrl &url)
{
    const ApiConfig &config = ApiConfig::current();
    const QStringList own{config.serviceOrigin, config.baseUrl, config.storageUrl, config.stickerUrl, config.webUrl, config.staticMapUrl};
    return isAppleEmojiUrl(url) || std::any_of(own.begin(), own.end(), [&](const QString &address) { return haveSameOrigin(url, QUrl(address)); });
}

qint64 mostBytes(DownloadKind kind, const QUrl &url)
{
    constexpr qint64 megabyte = 1 << 20;
    switch (kind) {
    case DownloadKind::Emoji: return 2 * megabyte;
    case DownloadKind::Picture: return (isConfigured(url) ? 64 : 5) * megabyte;
    case DownloadKind::Media:
    case DownloadKind::File: break;
    }
    return 4096 * megabyte;
}

QCoro::Task<std::optional<QNetworkRequest>> wayTo(QUrl url)
{
    if (isConfigured(url))
        co_return QNetworkRequest(url);
    if ((url.scheme() != "https"_L1 && url.scheme() != "http"_L1) || url.host().isEmpty())
        co_return std::nullopt;
    const QHostInfo host = co_await lookUp(url.host());
    const QList<QHostAddress> addresses = host.addresses();                 // there may be thousands
    const auto isOpen = [interfaces = QNetworkInterface::allInterfaces()](const QHostAddress &address) { return isPublic(address, interfaces); };
    if (!std::all_of(addresses.begin(), addresses.end(), isOpen) || (addresses.isEmpty() && !hasProxy(url)))
        co_return std::nullopt;
    QStringList known;
    for (const QHostAddress &address : addresses)
        known.append(address.toString());
    QNetworkRequest request(url);
    request.setAttribute(foreignHost, known.join(','));
    co_return request;
}
