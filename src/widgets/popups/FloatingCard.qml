import QtQuick
import Kolta.Ui

// The plate of something that floats over a page.
RoundedBox {
    radius: 12
    color: Theme.cardColor
    shadowColor: Qt.alpha("black", 0.3)
    shadowOffset: 4
    shadowBlur: 20

    PointerShield {
        anchors.fill: parent
    }
}
