import QtQuick
import Kolta.Ui

// Lets a message be dropped on a chat.
DropArea {
    anchors.fill: parent
    keys: ["message"]

    Rectangle {
        anchors { fill: parent; margins: 4 }
        radius: 10
        visible: parent.containsDrag
        color: Theme.selectedColor
    }
}
