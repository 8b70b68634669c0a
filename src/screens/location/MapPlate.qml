import QtQuick
import Kolta.Ui

// What lies on a map.
RoundedBox {
    radius: 16
    color: Theme.surfaceColor
    shadowColor: Qt.alpha("black", 0.25)
    shadowBlur: 12
    shadowOffset: 2

    PointerShield { anchors.fill: parent }
}
