#pragma once

#include "utils/turns.h"

#include <QCoroTask>
#include <QObject>
#include <QQmlParserStatus>
#include <QtQml/qqmlregistration.h>

// How much of a picture has arrived that is fetched for the cache just now.
class ArrivingPicture : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    QML_ELEMENT
    Q_INTERFACES(QQmlParserStatus)
    Q_PROPERTY(QString url MEMBER m_url NOTIFY advanced)
    Q_PROPERTY(QString cacheKey MEMBER m_cacheKey NOTIFY advanced)
    Q_PROPERTY(double progress MEMBER m_progress NOTIFY advanced)           // 0 to 1

public:
    using QObject::QObject;

    void classBegin() override {}
    void componentComplete() override { follow(); }

signals:
    void advanced();

private:
    QCoro::Task<> follow();

    QString m_url, m_cacheKey;
    double m_progress = 0;
    Turns m_life;
};
