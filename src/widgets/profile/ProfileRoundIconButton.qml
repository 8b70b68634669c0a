import QtQuick
import Kolta.Ui

// A round button on a plate of its own, such as the one that closes a panel.
IconButton {
    id: button

    implicitWidth: 44
    implicitHeight: 44
    iconSize: 20

    Rectangle {
        z: -1
        anchors.fill: parent
        radius: button.radius
        color: Theme.cardColor
    }
}
