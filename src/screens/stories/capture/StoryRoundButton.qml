import QtQuick
import Kolta.Ui

// A round button on the black of the camera and the editors, or over their picture.
IconButton {
    id: button

    property color groundColor: Theme.buttonOnPictureColor

    implicitWidth: 44
    implicitHeight: 44
    color: "white"
    isOnDark: true
    opacity: enabled ? 1 : 0.35

    Rectangle {
        z: -1
        anchors.fill: parent
        radius: button.radius
        color: button.groundColor
    }
}
