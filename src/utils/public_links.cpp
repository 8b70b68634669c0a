#include "public_links.h"

#include "config/api_config.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

QString handleIn(const QString &text)
{
    const QString &domain = ApiConfig::current().publicDomain;
    if (!text.contains(domain))
        return {};
    static const QString pattern = u"(?:https?://)?(?:dev\\.)?%1/([A-Za-z0-9_]{2,})"_s;
    thread_local QRegularExpression link;
    if (const QString wanted = pattern.arg(QRegularExpression::escape(domain)); wanted != link.pattern())
        link.setPattern(wanted);
    return link.match(text).captured(1);
}

AnswerLink AnswerLink::of(const QString &address)
{
    const QString start = "https://"_L1 + ApiConfig::current().publicDomain + "/l/"_L1;
    const QString link = address.trimmed();
    static const QRegularExpression rest(u"\\A([A-Za-z0-9_-]{4,128})/([a-z]{2,16})/?\\z"_s);
    if (!link.startsWith(start))
        return {};
    const QRegularExpressionMatch match = rest.match(link.mid(start.size()));
    return {match.captured(1), match.captured(2)};
}

QString handleInOwnLink(const QUrl &link)
{
    if (link.scheme() != "kolta"_L1 || (link.host() != "chat"_L1 && link.host() != "group"_L1))
        return {};
    const QString segment = link.path(QUrl::FullyEncoded).section(u'/', 1, 1);
    return segment.isEmpty() ? QString() : QUrl::fromPercentEncoding(segment.toUtf8());
}
