import QtQuick
import Kolta.Ui

// The wide button that sends what a preview shows.
PressFeedback {
    id: button

    property alias text: label.text
    property bool isBusy: false             // shows a loader in place of the text and can't be pressed
    property color color: Theme.accentColor
    property color textColor: Theme.onAccentColor

    implicitWidth: label.implicitWidth + 40
    implicitHeight: 50
    radius: 14
    enabled: !isBusy
    Accessible.role: Accessible.Button
    Accessible.name: text

    Rectangle {
        anchors.fill: parent
        radius: button.radius
        color: button.color
        Behavior on color { ColorAnimation { duration: Motion.ms(200) } }
    }
    Label {
        id: label
        anchors.centerIn: parent
        width: Math.min(implicitWidth, parent.width - 24)
        visible: !button.isBusy
        color: button.textColor
        font { pixelSize: 16; weight: 600 }
    }
    Loader {
        anchors.centerIn: parent
        active: button.isBusy
        sourceComponent: HoneycombLoader {
            size: 24
            strokeWidth: 2
            colors: [button.textColor, button.textColor]
        }
    }
}
