import QtQuick
import Kolta.Ui

// A row of a card that deletes or ends something.
Pressable {
    id: row

    property alias icon: picture.name
    property alias label: words.text
    property color color: Theme.dangerRowColor

    width: parent.width
    implicitHeight: 52
    hasFocusRing: false
    Accessible.role: Accessible.Button
    Accessible.name: label

    Icon {
        id: picture
        x: 16
        anchors.verticalCenter: parent.verticalCenter
        size: 22
        color: row.color
    }
    Label {
        id: words
        anchors { left: picture.right; leftMargin: 14; right: parent.right; rightMargin: 16; verticalCenter: parent.verticalCenter }
        color: row.color
        font.pixelSize: 16
    }
}
