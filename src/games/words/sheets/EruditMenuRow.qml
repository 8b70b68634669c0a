import QtQuick
import Kolta.Ui

Pressable {
    id: row

    property alias color: plate.color
    property alias icon: picture.name
    property alias title: title.text
    property alias note: note.text

    width: parent.width
    height: 50
    radius: 10
    veilMargin: 8
    opacity: enabled ? 1 : 0.4
    hasFocusRing: false
    Accessible.role: Accessible.MenuItem
    Accessible.name: title.text
    onClicked: parent.menu.close()          // before what the row does: that may open the next thing

    Rectangle {
        id: plate
        x: 16
        anchors.verticalCenter: parent.verticalCenter
        width: 40
        height: 40
        radius: 10

        Icon {
            id: picture
            anchors.centerIn: parent
            size: 22
            color: "white"
        }
    }
    Label {
        id: title
        anchors { left: plate.right; leftMargin: 12; verticalCenter: parent.verticalCenter }
        font { pixelSize: 16; weight: 500 }
    }
    RichText {
        id: note
        anchors { right: parent.right; rightMargin: 16; verticalCenter: parent.verticalCenter }
        color: Theme.textSecondaryColor
        font.pixelSize: 13
        maximumWidth: Math.max(1, row.width - title.x - title.width - 24)
        maximumLineCount: 1
    }
}
