import QtQuick
import Kolta.Ui

Pressable {
    id: button

    property alias text: label.text
    property string icon
    property bool isBusy: false             // shows a loader in place of the text and can't be pressed
    property color color: Theme.cardColor
    property color textColor: Theme.foregroundColor
    property alias font: label.font
    readonly property real contentWidth: label.implicitWidth + (icon !== "" ? 28 : 0)

    implicitWidth: contentWidth + 40
    implicitHeight: Math.max(42, label.implicitHeight + 24)
    radius: 12
    enabled: !isBusy
    opacity: enabled || isBusy ? 1 : 0.4
    Accessible.role: Accessible.Button
    Accessible.name: text

    Rectangle {
        z: -1
        anchors.fill: parent
        radius: button.radius
        color: button.color
    }
    Row {
        id: content
        anchors.centerIn: parent
        spacing: 8
        opacity: button.isBusy ? 0 : 1
        Icon {
            anchors.verticalCenter: parent.verticalCenter
            visible: button.icon !== ""
            name: button.icon
            size: 20
            color: button.textColor
        }
        Label {
            id: label
            anchors.verticalCenter: parent.verticalCenter
            width: Math.min(implicitWidth, button.width - 24 - (button.icon !== "" ? 28 : 0))
            color: button.textColor
            font { pixelSize: 15; weight: 600 }
        }
    }
    Loader {
        anchors.centerIn: parent
        active: button.isBusy
        sourceComponent: HoneycombLoader {
            size: 20
            strokeWidth: 2
            colors: [button.textColor, button.textColor]
        }
    }
}
