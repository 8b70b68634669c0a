import QtQuick
import Kolta.Ui
import Kolta.Screens

// A document. A click opens it; while it is on its way it shows how far it has come.
ContentItem {
    id: line

    property fileCard content
    readonly property FileCommands files: row.messages.commands.files
    property var transfer: files.transferOf(content.id)

    implicitWidth: Math.max(230, name.x + Math.max(name.implicitWidth, details.implicitWidth))
    implicitHeight: 44

    Connections {
        target: line.files
        function onTransferChanged(id) {
            if (id === line.content.id)
                line.transfer = line.files.transferOf(id)
        }
    }
    Rectangle {
        id: sign
        visible: !line.transfer.isBusy
        width: 44
        height: 44
        radius: 10
        color: Qt.alpha(Theme.accentColor, 0.18)

        Icon {
            anchors.centerIn: parent
            name: "insert_drive_file"
            size: 24
            color: Theme.accentColor
        }
    }
    Label {
        id: name
        x: 54
        y: details.text === "" ? (line.height - height) / 2 : 3
        width: line.width - x
        text: line.content.name
        opacity: line.transfer.isBusy ? 0 : 1
        font { pixelSize: 15; weight: 500 }
        elide: Text.ElideMiddle
    }
    Label {
        id: details
        x: name.x
        y: 24
        width: name.width
        opacity: name.opacity
        text: line.content.size
        color: Theme.textSecondaryColor
        font.pixelSize: 12
    }
    MouseArea {
        objectName: "document" + line.content.id
        anchors.fill: parent
        cursorShape: enabled ? Qt.PointingHandCursor : Qt.ArrowCursor
        enabled: !line.transfer.isBusy
        onClicked: {
            if (line.content.hasFailed)
                line.row.messages.retry(line.content.messageId)
            else
                line.files.open(line.content)
        }
    }
    Loader {
        anchors { fill: parent; margins: -4 }
        active: line.transfer.isBusy
        sourceComponent: Rectangle {
            objectName: "transfer"
            radius: 12
            color: Qt.alpha("black", 0.72)

            HoneycombLoader {
                id: loader
                x: 10
                anchors.verticalCenter: parent.verticalCenter
                size: 32
                progress: line.transfer.progress > 0 ? line.transfer.progress : null
            }
            Column {
                anchors { left: loader.right; right: parent.right; verticalCenter: parent.verticalCenter }
                leftPadding: 12

                Label {
                    width: parent.width - 20
                    visible: line.transfer.progress > 0
                    text: Math.floor(line.transfer.progress * 100) + "%"
                    color: "white"
                    font { pixelSize: 14; weight: 600 }
                }
                Label {
                    width: parent.width - 20
                    text: line.transfer.status
                    color: Qt.alpha("white", 0.8)
                    font.pixelSize: 11
                }
            }
        }
    }
}
