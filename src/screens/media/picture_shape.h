#pragma once

#include <QObject>
#include <QtQml/qqmlparserstatus.h>
#include <QtQml/qqmlregistration.h>

// How wide a picture is for its height before it is there: as somebody knows it, as it was seen before, or as it is
// learnt now.
class PictureShape : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(QString url MEMBER m_url NOTIFY asked)
    Q_PROPERTY(qreal knownRatio MEMBER m_knownRatio NOTIFY asked)           // 0 = nobody knows it
    Q_PROPERTY(qreal fallbackRatio MEMBER m_fallbackRatio NOTIFY asked)
    Q_PROPERTY(qreal ratio MEMBER m_ratio NOTIFY ratioChanged)

public:
    using QObject::QObject;

    void classBegin() override {}
    void componentComplete() override;

signals:
    void asked();
    void ratioChanged();

private:
    void resolve();
    void hear();                            // some picture's shape has become known
    void set(qreal ratio);

    QString m_url;
    qreal m_knownRatio = 0;
    qreal m_fallbackRatio = 16.0 / 9;
    qreal m_ratio = 1;
};
