import QtQuick
import Kolta.Ui
import Kolta.Screens

// Asks whether a file shall go as it is.
Dialog {
    id: dialog

    property FilePicking picking            // null once its chat is closed
    property pickedDocument document
    readonly property var looks: [
        { icon: "insert_drive_file", color: "#78909C" },
        { icon: "audiotrack", color: "#FF9800" },
        { icon: "videocam", color: "#2196F3" }
    ][document.kind]

    title: Texts.sendFileQuestion
    onAccepted: {
        close()
        if (picking)
            picking.sendDocument(document)
    }

    Row {
        width: parent.width
        spacing: 12
        Rectangle {
            id: tile
            anchors.verticalCenter: parent.verticalCenter
            width: 44
            height: 44
            radius: 12
            color: Qt.alpha(dialog.looks.color, 0.15)
            Icon {
                anchors.centerIn: parent
                name: dialog.looks.icon
                color: dialog.looks.color
            }
        }
        Column {
            anchors.verticalCenter: parent.verticalCenter
            width: parent.width - tile.width - parent.spacing
            spacing: 2
            Label {
                objectName: "documentName"
                width: parent.width
                text: dialog.document.name
                font { pixelSize: 15; weight: 500 }
                wrapMode: Text.Wrap
                maximumLineCount: 2
            }
            Label {
                objectName: "documentSize"
                width: parent.width
                text: dialog.document.size
                color: Theme.textSecondaryColor
                font.pixelSize: 13
            }
        }
    }
    actions: [
        TextButton {
            objectName: "cancelButton"
            text: Texts.cancel
            onClicked: dialog.close()
        },
        TextButton {
            objectName: "confirmButton"
            text: Texts.send
            textColor: Theme.accentColor
            font.weight: 600
            onClicked: dialog.accepted()
        }
    ]
}
