import QtQuick
import Kolta.Ui
import Kolta.Screens

// A signed-in device.
Item {
    id: tile

    required property deviceLook record
    default property alias trailing: end.data

    objectName: "session" + record.id
    width: parent ? parent.width : 0
    height: Math.max(60, lines.height + 20)
    Accessible.role: Accessible.ListItem
    Accessible.name: record.title
    Accessible.description: record.details

    Icon {
        x: 16
        anchors.verticalCenter: parent.verticalCenter
        name: tile.record.icon
        size: 22
        color: Theme.textSecondaryColor
    }
    Column {
        id: lines
        x: 52
        anchors.verticalCenter: parent.verticalCenter
        width: end.x - x - 8
        spacing: 2

        Label {
            width: parent.width
            text: tile.record.title
            font.pixelSize: 16
            maximumLineCount: 1
        }
        Label {
            width: parent.width
            visible: text !== ""
            text: tile.record.details
            color: Theme.textSecondaryColor
            font.pixelSize: 12
            wrapMode: Text.Wrap
            maximumLineCount: 2
        }
    }
    Row {
        id: end
        anchors { right: parent.right; rightMargin: 8; verticalCenter: parent.verticalCenter }
    }
}
