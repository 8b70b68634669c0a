import QtQuick
import Kolta.Ui

// Stands in place of the text while nothing can be sent.
Pressable {
    id: plate

    property int secondsLeft

    implicitHeight: 46
    hasVeil: false
    Accessible.role: Accessible.Button
    Accessible.name: label.text

    Row {
        anchors { left: parent.left; leftMargin: 16; verticalCenter: parent.verticalCenter }
        spacing: 8
        opacity: 0.6
        Icon {
            anchors.verticalCenter: parent.verticalCenter
            name: "timer"
            size: 16
            color: Theme.warningColor
        }
        Label {
            id: label
            objectName: "blockedText"
            anchors.verticalCenter: parent.verticalCenter
            text: Texts.sendingBlockedFor.arg(Math.floor(plate.secondsLeft / 60) + ":" + String(plate.secondsLeft % 60).padStart(2, "0"))
            color: Theme.warningColor
            font.pixelSize: 14
        }
    }
}
