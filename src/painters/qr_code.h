#pragma once

#include "mesh_item.h"

// A text as a code for cameras, with room in its middle for a sign.
class QrCode : public MeshItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString text MEMBER m_text WRITE setText NOTIFY changed)
    Q_PROPERTY(QColor color MEMBER m_color WRITE setColor NOTIFY changed)

public:
    static constexpr qsizetype longest = 1273;          // bytes; there is no code for more

    using MeshItem::MeshItem;

    void setText(const QString &text) { set(m_text, text, &QrCode::changed); }
    void setColor(const QColor &color) { set(m_color, color, &QrCode::changed); }

signals:
    void changed();

protected:
    void paint(ColorMesh &mesh) const override;

private:
    QString m_text;
    QColor m_color = Qt::black;
};
