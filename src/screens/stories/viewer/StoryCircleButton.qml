import QtQuick
import Kolta.Ui

// A round button over a story. It may take the pointer a little beyond its circle.
IconButton {
    id: button

    property real circleSize: 40
    property color ground: Qt.alpha("black", 0.45)

    width: 48
    height: width
    iconSize: 22
    color: "white"
    hasVeil: false

    Rectangle {
        anchors.centerIn: parent
        z: -1
        width: button.circleSize
        height: width
        radius: width / 2
        color: Qt.tint(button.ground, Qt.alpha("white", button.isPressed ? 0.22 : button.isHovered ? 0.14 : 0))
    }
}
