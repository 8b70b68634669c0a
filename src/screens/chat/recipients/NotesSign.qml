import QtQuick
import Kolta.Ui

// Marks the notes to oneself in place of a picture.
Rectangle {
    property real size

    anchors.fill: parent
    radius: size / 2
    color: Qt.tint(parent.color, Qt.alpha(Theme.accentColor, 0.18))

    Icon {
        anchors.centerIn: parent
        name: "bookmark"
        size: parent.size / 2
        color: Theme.accentColor
    }
}
