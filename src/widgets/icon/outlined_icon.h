#pragma once

#include <QQuickPaintedItem>

// An icon of the Material set by its outline alone; the set itself has most of them only filled.
class OutlinedIcon : public QQuickPaintedItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString name READ name WRITE setName NOTIFY nameChanged)
    Q_PROPERTY(qreal size READ size WRITE setSize NOTIFY sizeChanged)
    Q_PROPERTY(QColor color READ color WRITE setColor NOTIFY colorChanged)

public:
    explicit OutlinedIcon(QQuickItem *parent = nullptr);

    QString name() const { return m_name; }
    void setName(const QString &name);
    qreal size() const { return width(); }
    void setSize(qreal size);
    QColor color() const { return m_color; }
    void setColor(const QColor &color);

    void paint(QPainter *painter) override;

signals:
    void nameChanged();
    void sizeChanged();
    void colorChanged();

private:
    QString m_name;
    QColor m_color;
};
