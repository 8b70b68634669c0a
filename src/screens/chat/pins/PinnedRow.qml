import QtQuick
import Kolta.Ui
import Kolta.Screens

// A pinned message among others.
Pressable {
    id: row

    property pinnedMessage message
    signal unpinned()

    implicitHeight: 60
    radius: 12
    hasFocusRing: false
    Accessible.role: Accessible.ListItem
    Accessible.name: message.author
    Accessible.description: message.label

    Item {
        id: sign
        x: 16
        anchors.verticalCenter: parent.verticalCenter
        width: 40
        height: 40

        QuoteThumbnail {
            visible: preview.thumbnailUrl !== ""
            preview: row.message.preview
            size: 40
        }
        Icon {
            anchors.centerIn: parent
            visible: row.message.preview.thumbnailUrl === ""
            name: "push_pin"
            size: 20
            color: Theme.textSecondaryColor
        }
    }
    Column {
        anchors { left: sign.right; leftMargin: 12; right: closeButton.left; rightMargin: 4; verticalCenter: parent.verticalCenter }
        spacing: 2

        RichText {
            width: parent.width
            text: row.message.author
            color: Theme.foregroundColor
            font { pixelSize: 14; weight: 600 }
            maximumLineCount: 1
        }
        RichText {
            width: parent.width
            text: row.message.label
            color: Theme.textSecondaryColor
            font.pixelSize: 13
            maximumLineCount: 1
        }
    }
    IconButton {
        id: closeButton
        objectName: "unpin" + row.message.id
        anchors { right: parent.right; rightMargin: 8; verticalCenter: parent.verticalCenter }
        icon: "close"
        iconSize: 18
        color: Theme.textSecondaryColor
        label: Texts.unpin
        onClicked: row.unpinned()
    }
}
