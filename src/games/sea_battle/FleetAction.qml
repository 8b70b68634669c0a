import QtQuick
import Kolta.Ui

// An icon above its word, below the fleet's board.
Pressable {
    id: action

    property alias icon: sign.name
    property alias label: word.text
    readonly property color color: enabled ? Theme.foregroundColor : Qt.alpha(Theme.textSecondaryColor, 0.4)

    width: 74
    height: 50
    radius: 12
    Accessible.role: Accessible.Button
    Accessible.name: label

    Icon {
        id: sign
        anchors.horizontalCenter: parent.horizontalCenter
        y: 6
        size: 22
        color: action.color
    }
    Label {
        id: word
        anchors { horizontalCenter: parent.horizontalCenter; top: sign.bottom; topMargin: 2 }
        color: action.color
        font.pixelSize: 11
    }
}
