#pragma once

#include "message_row_item.h"

// The root of the QML files that draw a message's contents. Each adds `property <type> content` for its value, and says
// in its implicit size how much room it wants: the height has to be right before any picture has arrived.
class ContentItem : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(MessageRowItem *row MEMBER m_row CONSTANT)
    Q_PROPERTY(qreal maximumWidth READ maximumWidth NOTIFY maximumWidthChanged)

public:
    using QQuickItem::QQuickItem;

    MessageRowItem *row() const { return m_row; }
    void setRow(MessageRowItem *row) { m_row = row; }       // before the file's bindings ask for it
    qreal maximumWidth() const { return m_maximumWidth; }
    void setMaximumWidth(qreal width)
    {
        if (std::exchange(m_maximumWidth, width) != width)
            emit maximumWidthChanged();
    }

signals:
    void maximumWidthChanged();

private:
    MessageRowItem *m_row = nullptr;
    qreal m_maximumWidth = 0;
};
