#pragma once

#include "utils/turns.h"

#include <QCoroTask>
#include <QObject>
#include <QtQml/qqmlregistration.h>

// The photos of somebody's profile. They are asked for once; there are none when that fails.
class PersonPhotos : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(qint64 userId MEMBER m_userId WRITE setUserId NOTIFY changed)        // 0 = nobody
    Q_PROPERTY(QVariantList tiles MEMBER m_tiles NOTIFY loaded)                     // `url` and `cacheKey` of each small one
    Q_PROPERTY(QStringList addresses MEMBER m_addresses NOTIFY loaded)              // of the whole ones

public:
    using QObject::QObject;

    void setUserId(qint64 userId);

signals:
    void changed();
    void loaded();

private:
    QCoro::Task<> load();

    qint64 m_userId = 0;
    QVariantList m_tiles;
    QStringList m_addresses;
    Turns m_loads;
};
