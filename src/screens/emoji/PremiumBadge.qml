import QtQuick
import Kolta.Ui

// Marks premium stickers and packs that have some.
RoundedBox {
    property real size: 15
    property color ground                   // behind what it marks

    width: size
    height: size
    radius: size / 2
    color: Theme.premiumColor
    borderColor: ground
    borderWidth: 1.2
    shadowColor: Qt.alpha("black", 0.26)
    shadowOffset: 1
    shadowBlur: 2

    Icon {
        anchors.centerIn: parent
        name: "star"
        size: 0.65 * parent.size
        color: "white"
    }
}
