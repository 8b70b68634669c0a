import QtQuick
import Kolta.Ui
import Kolta.Screens

// A document. A click opens it; while it is on its way it shows how far it has come.
ContentItem {
    id: line

    property fileCard content
    readonly property FileCommands files: row.messages.commands.files
    readonly property bool hasFailed: content.hasFailed || upload.hasFailed
    property var transfer: files.transferOf(content.id)

    implicitWidth: Math.max(230, 10 + texts.x + 10 + Math.max(name.implicitWidth, size.implicitWidth, dimensions.implicitWidth))
    implicitHeight: 20 + sign.height + (upload.isUploading ? 11 : 0)
    onContentChanged: if (files !== null) transfer = files.transferOf(content.id)       // it gets another id when it has been sent

    Connections {
        target: line.files
        function onTransferChanged(id) {
            if (id === line.content.id)
                line.transfer = line.files.transferOf(id)
        }
    }
    UploadWatch {
        id: upload
        messages: line.row.messages
        messageId: line.content.messageId
    }
    Rectangle {
        anchors.fill: parent
        radius: 12
        color: Theme.inputFillColor
    }
    Item {
        x: 10
        y: 10
        width: line.width - 20
        height: sign.height

        DocumentSign {
            id: sign
            content: line.content
            hasFailed: line.hasFailed
        }
        Column {
            id: texts
            x: sign.width + 10
            width: parent.width - x
            anchors.verticalCenter: parent.verticalCenter
            opacity: line.transfer.isBusy ? 0 : 1           // the cover has texts of its own
            spacing: 2

            Label {
                id: name
                width: parent.width
                text: line.content.givenName || Texts.file
                font.pixelSize: 14
                elide: Text.ElideMiddle
            }
            Label {
                id: size
                width: parent.width
                visible: text !== ""
                text: line.content.exactSize
                color: Theme.textSecondaryColor
                font { pixelSize: line.content.isPicture ? 13 : 12; weight: line.content.isPicture ? 500 : 400 }
            }
            Label {
                id: dimensions
                width: parent.width
                visible: text !== ""
                text: line.content.dimensions
                color: Theme.textSecondaryColor
                font.pixelSize: 11
            }
        }
    }
    Loader {
        x: 10
        y: 18 + sign.height
        width: line.width - 20
        active: upload.isUploading
        sourceComponent: Rectangle {
            objectName: "uploadBar"
            height: 3
            radius: 2
            color: Qt.alpha(Theme.textSecondaryColor, 0.25)

            Rectangle {
                width: parent.width * upload.progress
                height: 3
                radius: 2
                color: Theme.accentColor
            }
        }
    }
    MouseArea {
        objectName: "document" + line.content.id
        anchors.fill: parent
        cursorShape: enabled ? Qt.PointingHandCursor : Qt.ArrowCursor
        enabled: !line.transfer.isBusy
        onClicked: {
            if (line.hasFailed)
                line.row.messages.retry(line.content.messageId)
            else
                line.files.open(line.content)
        }
    }
    Loader {
        anchors.fill: parent
        active: line.transfer.isBusy
        sourceComponent: TransferCover { transfer: line.transfer }
    }
}
