/*
 * Encodes the text as a QR code and fills each row's dark runs into the mesh, centred in the item.
 */
#include "qr_code.h"

#include <qrcodegen/qrcodegen.hpp>

#include <cmath>

// Each dark stretch of a line is one rectangle on whole pixels.
void QrCode::paint(ColorMesh &mesh) const
{
    const QByteArray text = m_text.toUtf8();
    // The limit counts UTF-8 bytes, not characters; encodeText() throws for data that fits no
    // code.
    if (text.isEmpty() || text.size() > longest)
        return;
    const qrcodegen::QrCode code = qrcodegen::QrCode::encodeText(text.constData(), qrcodegen::QrCode::Ecc::HIGH);
    const int count = code.getSize();
    // At 100 pixels, 29 modules get 3 each, and the 87 start at 6.
    const qreal side = std::floor(std::min(width(), height()) / count);
    const QPointF origin(std::floor((width() - count * side) / 2), std::floor((height() - count * side) / 2));
    for (int y = 0; y < count; ++y) {
        for (int x = 0; x < count; ++x) {
            const int from = x;
            // Stops one past the run, on a light module or the row's end, so the outer ++x skips
            // nothing dark.
            while (x < count && code.getModule(x, y))
                ++x;
            if (x == from)
                continue;
            const qreal top = origin.y() + y * side, left = origin.x() + from * side, right = origin.x() + x * side;
            mesh.beginStrip();
            mesh.addSection({{{left, top}, m_color}, {{left, top + side}, m_color}});
            mesh.addSection({{{right, top}, m_color}, {{right, top + side}, m_color}});
        }
    }
}
