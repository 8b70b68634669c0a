import QtQuick
import Kolta.Ui

// Frosted glass with round ends over the board, behind what it lies in.
RoundedClip {
    id: glass

    property alias backdrop: frost.backdrop
    property alias sigma: frost.sigma

    z: -1
    anchors.fill: parent
    radius: height / 2

    LiteBlur {
        id: frost
        anchors.fill: parent
        sigma: 22

        Rectangle {
            anchors.fill: parent
            radius: glass.radius
            color: Qt.alpha(Theme.menuColor, Theme.lite ? 0.95 : 0.7)
            border { width: 1; color: Qt.alpha(Theme.foregroundColor, 0.1) }
        }
    }
}
