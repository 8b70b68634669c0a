import QtQuick
import Kolta.Ui

// Lets a message be dropped on a chat.
DropArea {
    anchors.fill: parent
    keys: ["message"]

    Rectangle {
        anchors { fill: parent; leftMargin: 4; rightMargin: 4; topMargin: 1; bottomMargin: 1 }
        radius: 10
        visible: opacity > 0
        opacity: parent.containsDrag ? 1 : 0
        color: Qt.alpha(Theme.accentColor, 0.15)
        border { width: 1.5; color: Theme.accentColor }
        Behavior on opacity { NumberAnimation { duration: Motion.ms(150) } }
    }
}
