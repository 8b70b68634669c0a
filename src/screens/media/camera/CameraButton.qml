import QtQuick
import Kolta.Ui

// A round button over what a camera sees.
IconButton {
    id: button

    color: "white"

    Rectangle {
        z: -1
        anchors.fill: parent
        radius: button.radius
        color: Qt.alpha("black", 0.4)
    }
}
