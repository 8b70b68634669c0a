import QtQuick
import Kolta.Ui

Pressable {
    id: arrow

    property alias icon: picture.name

    width: 48
    height: 48
    radius: 24
    hasVeil: false
    opacity: isHovered || activeFocus ? 1 : 0.5
    Accessible.role: Accessible.Button
    Behavior on opacity { NumberAnimation { duration: Motion.ms(150) } }

    Rectangle {
        anchors.fill: parent
        radius: 24
        color: Qt.alpha("black", 0.5)
    }
    Icon {
        id: picture
        anchors.centerIn: parent
        size: 32
        color: "white"
    }
}
