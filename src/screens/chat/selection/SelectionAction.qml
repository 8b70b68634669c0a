import QtQuick
import Kolta.Ui

// One of the things that can be done with the marked messages.
Pressable {
    id: action

    property alias text: label.text
    property alias icon: sign.name
    required property color color

    implicitWidth: Math.max(72, label.implicitWidth + 12)
    implicitHeight: 58
    radius: 14
    opacity: enabled ? 1 : 0.35
    Accessible.role: Accessible.Button
    Accessible.name: text
    Behavior on opacity { NumberAnimation { duration: Motion.ms(200) } }

    Column {
        anchors.centerIn: parent
        spacing: 3

        Rectangle {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 36
            height: 36
            radius: 18
            color: "transparent"
            border { width: 1.5; color: action.color }

            Icon {
                id: sign
                anchors.centerIn: parent
                size: 18
                color: action.color
            }
        }
        Label {
            id: label
            color: action.color
            font { pixelSize: 11; weight: 500 }
            lineHeight: 1.1
        }
    }
}
