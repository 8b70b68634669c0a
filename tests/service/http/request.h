#pragma once

#include <QHash>
#include <QJsonDocument>
#include <QJsonObject>
#include <QUrlQuery>

namespace standin {

using Id = qint64;

// A request as it arrived.
struct Request
{
    QString method;
    QString path;                           // below the REST base; all other addresses from the root: "/media/a.png"
    QUrlQuery query;
    QHash<QByteArray, QByteArray> headers;  // names in lower case
    QByteArray body;
    qint64 at = 0;                          // milliseconds since the service was made
    qint64 number = 0;                      // in the order of arrival, from 1
    Id user = 0;                            // whose token came with it
    bool isRest = false;                    // lies below the REST base

    QByteArray header(const QByteArray &name) const { return headers.value(name.toLower()); }
    QJsonObject json() const { return QJsonDocument::fromJson(body).object(); }
    QString value(const QString &key) const { return query.queryItemValue(key, QUrl::FullyDecoded); }
    QString token() const
    {
        const QByteArray value = header("authorization");
        return value.startsWith("Bearer ") ? QString::fromUtf8(value.mid(7)) : QString();
    }
};

// Whether "/chats/7/messages" fits "/chats/*/messages". "*" is one segment, "**" at the end all that follow.
bool pathFits(const QString &path, const QString &pattern);

}
