import QtQuick
import Kolta.Ui
import Kolta.Screens

// A file or a sound in its list: a sign of 40 pixels, the name, and a second line.
Pressable {
    id: row

    required property int index
    required property sharedItem record
    property real sideMargin: 0
    property alias title: name.text
    property alias subtitle: facts.text
    property alias signRadius: plate.radius
    property alias signColor: plate.color
    default property alias sign: plate.data

    width: ListView.view.width
    height: 60
    veilMargin: sideMargin
    radius: sideMargin > 0 ? 10 : 0
    hasFocusRing: false
    activeFocusOnTab: false                 // the list is one stop, with arrows inside
    Accessible.role: Accessible.ListItem
    Accessible.name: title
    Accessible.description: subtitle

    Divider {
        anchors { left: lines.left; right: lines.right }
        visible: row.index > 0
    }
    Rectangle {
        id: plate
        x: row.sideMargin + 16
        y: 10
        width: 40
        height: 40
        color: Theme.cardColor
    }
    Column {
        id: lines
        anchors { left: plate.right; leftMargin: 12; right: parent.right; rightMargin: row.sideMargin + 16; verticalCenter: parent.verticalCenter }
        spacing: 2

        Label {
            id: name
            width: parent.width
            maximumLineCount: 1
            font { pixelSize: 15; weight: 500 }
        }
        Label {
            id: facts
            width: parent.width
            visible: text !== ""
            color: Theme.textSecondaryColor
            font.pixelSize: 12
        }
    }
}
