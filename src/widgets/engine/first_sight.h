#pragma once

#include <QQuickItem>

// Fills an item, and tells from when on somebody can have seen it.
class FirstSight : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool hasCome READ hasCome NOTIFY come)

public:
    using QQuickItem::QQuickItem;

    bool hasCome() const { return m_hasCome; }

signals:
    void come();

protected:
    void itemChange(ItemChange change, const ItemChangeData &data) override;

private:
    void look();

    bool m_hasCome = false;
    QMetaObject::Connection m_watching;
};
