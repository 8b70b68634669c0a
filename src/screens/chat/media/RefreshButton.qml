import QtQuick
import Kolta.Ui

// Tries again what has failed, on a picture.
Pressable {
    width: 40
    height: 40
    radius: 20
    Accessible.role: Accessible.Button
    Accessible.name: Texts.sendAgain

    Rectangle {
        anchors.fill: parent
        radius: 20
        color: Qt.alpha("black", 0.45)
    }
    Icon {
        anchors.centerIn: parent
        name: "refresh"
        size: 24
        color: "white"
    }
}
