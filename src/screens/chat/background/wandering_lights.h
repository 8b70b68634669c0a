#pragma once

#include <QPointF>
#include <QVector4D>
#include <QtQml/qqmlregistration.h>

// Where the four lights behind an open chat are: they move on as the phase grows.
class WanderingLights : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(qreal phase MEMBER m_phase NOTIFY changed)
    Q_PROPERTY(QVector4D firstTwo READ firstTwo NOTIFY changed)     // x, y, x, y: parts of the width and the height
    Q_PROPERTY(QVector4D lastTwo READ lastTwo NOTIFY changed)

public:
    static QPointF place(int light, qreal phase);
    QVector4D firstTwo() const { return places(0); }
    QVector4D lastTwo() const { return places(2); }

signals:
    void changed();

private:
    QVector4D places(int first) const;

    qreal m_phase = 0;
};
