import QtQuick
import Kolta.Ui

// A round button over media that fill the window.
IconButton {
    id: button

    iconSize: 20
    color: "white"

    Rectangle {
        z: -1
        anchors.fill: parent
        radius: button.radius
        color: Qt.alpha("white", 0.14)
    }
}
