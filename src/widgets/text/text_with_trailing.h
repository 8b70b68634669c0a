#pragma once

#include "rich_text.h"

// A text, something small that stands on its last line where there is room, else in a row of its own below; and
// something wider underneath. In a message: the text, its time, the reactions.
class TextWithTrailing : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QQuickItem *text MEMBER m_text WRITE setText NOTIFY partsChanged)            // a RichText, or around one
    Q_PROPERTY(QQuickItem *trailing MEMBER m_trailing WRITE setTrailing NOTIFY partsChanged)
    Q_PROPERTY(QQuickItem *below MEMBER m_below WRITE setBelow NOTIFY partsChanged)
    Q_PROPERTY(qreal maximumInlineWidth MEMBER m_maximumInlineWidth WRITE setMaximumInlineWidth NOTIFY partsChanged)

public:
    using QQuickItem::QQuickItem;
    ~TextWithTrailing() override;

    void setText(QQuickItem *text) { replace(m_text, text); }
    void setTrailing(QQuickItem *trailing) { replace(m_trailing, trailing); }
    void setBelow(QQuickItem *below) { replace(m_below, below); }
    void setMaximumInlineWidth(qreal width);

signals:
    void partsChanged();

protected:
    void componentComplete() override;
    void geometryChange(const QRectF &now, const QRectF &before) override;

private:
    void forget(QQuickItem *part);
    void replace(QPointer<QQuickItem> &part, QQuickItem *item);
    void layOut();
    void arrange(qreal limit);
    qreal intrinsicWidth() const;
    std::optional<RichText::LastLine> lastLine() const;

    QPointer<QQuickItem> m_text;
    QPointer<QQuickItem> m_trailing;
    QPointer<QQuickItem> m_below;
    qreal m_maximumInlineWidth = std::numeric_limits<qreal>::infinity();
    bool m_isLayingOut = false;
};
