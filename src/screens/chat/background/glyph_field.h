#pragma once

#include "glyph_images.h"

#include <QPointer>
#include <QQuickItem>

// Shows the symbols behind an open chat. It costs one picture, however many there are.
class GlyphField : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(GlyphImages *images READ images WRITE setImages NOTIFY changed REQUIRED)
    Q_PROPERTY(bool isDark READ isDark WRITE setDark NOTIFY changed)

public:
    explicit GlyphField(QQuickItem *parent = nullptr);

    GlyphImages *images() const { return m_images; }
    void setImages(GlyphImages *images);
    bool isDark() const { return m_isDark; }
    void setDark(bool isDark);

signals:
    void changed();

protected:
    void componentComplete() override;
    void geometryChange(const QRectF &now, const QRectF &before) override;
    void itemChange(ItemChange change, const ItemChangeData &data) override;
    QSGNode *updatePaintNode(QSGNode *old, UpdatePaintNodeData *) override;

private:
    void request();

    QPointer<GlyphImages> m_images;
    bool m_isDark = false;
    qint64 m_shownImage = 0;
};
