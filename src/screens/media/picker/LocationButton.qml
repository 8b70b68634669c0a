import QtQuick
import Kolta.Ui

// Sends a place in place of a photo.
PressFeedback {
    id: button

    objectName: "pickLocation"
    width: 44
    height: 44
    radius: 22
    Accessible.role: Accessible.Button
    Accessible.name: Texts.sendLocation

    RoundedBox {
        anchors.fill: parent
        radius: 22
        color: "transparent"
        shadowColor: Qt.alpha(Theme.accentColor, 0.35)
        shadowBlur: 12
        shadowOffset: 2
    }
    Rectangle {
        anchors.fill: parent
        radius: 22
        gradient: Gradient {
            GradientStop { position: 0; color: Theme.accentLightColor }
            GradientStop { position: 1; color: Theme.accentColor }
        }
        rotation: -45                       // from the top left to the bottom right
    }
    Icon {
        anchors.centerIn: parent
        name: "location_on"
        size: 22
        color: "white"
    }
}
