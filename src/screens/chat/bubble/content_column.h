#pragma once

#include "content_item.h"

// Shows contents below each other, as wide as the column. It wants the width of the widest.
class ContentColumn : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(MessageRowItem *row MEMBER m_row NOTIFY rowChanged REQUIRED)
    Q_PROPERTY(Contents contents MEMBER m_contents WRITE setContents NOTIFY contentsChanged)
    Q_PROPERTY(qreal maximumWidth MEMBER m_maximumWidth WRITE setMaximumWidth NOTIFY maximumWidthChanged)

public:
    explicit ContentColumn(QQuickItem *parent = nullptr);
    ~ContentColumn() override;

    void setContents(const Contents &contents);
    void setMaximumWidth(qreal width);

signals:
    void rowChanged();
    void contentsChanged();
    void maximumWidthChanged();

protected:
    void componentComplete() override;
    void geometryChange(const QRectF &now, const QRectF &before) override;

private:
    class Part;

    void rebuild();
    void layOut();

    MessageRowItem *m_row = nullptr;
    Contents m_contents;
    qreal m_maximumWidth = 0;
    std::vector<std::unique_ptr<Part>> m_parts;
    bool m_isBusy = false;
};
