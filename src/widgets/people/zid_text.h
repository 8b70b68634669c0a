#pragma once

#include "zid_tier.h"

#include <QColor>
#include <QQuickPaintedItem>

// A public number in the colours of its rank: metallic for gold and silver, else plain.
class ZidText : public QQuickPaintedItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString zid MEMBER m_zid NOTIFY changed)
    Q_PROPERTY(qreal size MEMBER m_size NOTIFY changed)
    Q_PROPERTY(QColor regularColor MEMBER m_regularColor NOTIFY changed)
    Q_PROPERTY(QColor rankColor READ rankColor NOTIFY changed)          // the middle one, for what stands beside it
    Q_PROPERTY(qreal ascent READ ascent NOTIFY changed)

public:
    explicit ZidText(QQuickItem *parent = nullptr);

    QColor rankColor() const;
    qreal ascent() const;
    void paint(QPainter *painter) override;

signals:
    void changed();

private:
    QFont font() const;
    void measure();

    QString m_zid;
    qreal m_size = 14;
    QColor m_regularColor;
};
