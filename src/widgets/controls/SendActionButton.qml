import QtQuick
import Kolta.Ui

// The wide button that sends what a preview shows.
PressFeedback {
    id: button

    property alias text: label.text

    implicitWidth: label.implicitWidth + 40
    implicitHeight: 50
    radius: 14
    Accessible.role: Accessible.Button
    Accessible.name: text

    Rectangle {
        anchors.fill: parent
        radius: button.radius
        color: Theme.accentColor
    }
    Label {
        id: label
        anchors.centerIn: parent
        width: Math.min(implicitWidth, parent.width - 24)
        color: Theme.onAccentColor
        font { pixelSize: 16; weight: 600 }
    }
}
