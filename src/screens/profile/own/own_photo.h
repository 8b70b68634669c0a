#pragma once

#include <QJsonObject>
#include <QtQml/qqmlregistration.h>

// One of the photos of the user's own profile.
struct OwnPhoto
{
    Q_GADGET
    QML_VALUE_TYPE(ownPhoto)
    Q_PROPERTY(qint64 id MEMBER id CONSTANT)
    Q_PROPERTY(QString url MEMBER url CONSTANT)
    Q_PROPERTY(QString cacheKey MEMBER cacheKey CONSTANT)
    Q_PROPERTY(bool isMain MEMBER isMain CONSTANT)

public:
    qint64 id = 0;
    QString url;                            // of the small picture, where there is one
    QString cacheKey;
    bool isMain = false;

    static OwnPhoto fromJson(const QJsonObject &json);

    bool operator==(const OwnPhoto &) const = default;
};
