import QtQuick
import Kolta.Ui
import Kolta.Screens

// Files that were dropped on the chat, before they are sent all together.
SendPreviewDialog {
    id: dialog

    title: Texts.sendFiles
    subtitle: preview.summary
    hasCaption: false
    maximumWidth: 420
    Keys.onUpPressed: list.scroll(-64)
    Keys.onDownPressed: list.scroll(64)

    RoundedBox {
        anchors.fill: parent
        implicitHeight: Math.min(340, list.contentHeight)
        radius: 16
        color: Theme.cardColor

        ListView {
            id: list
            objectName: "previewedFiles"

            function scroll(distance) {
                contentY = Math.max(0, Math.min(contentY + distance, contentHeight - height))
            }

            anchors.fill: parent
            clip: interactive
            interactive: contentHeight > height
            boundsBehavior: Flickable.StopAtBounds
            model: dialog.preview.files
            delegate: SendFileRow {
                id: row

                required property int index
                required property previewedFile file

                width: list.width
                leading: [
                    SendFileIcon {
                        visible: !row.file.isImage || picture.status === Image.Error
                        icon: row.file.icon
                        tint: row.file.color
                    },
                    RoundedImage {
                        id: picture
                        anchors.fill: parent
                        url: row.file.picturePath
                        kind: "file"
                        radius: 12
                        sourceSize: Qt.size(44, 44)
                    }
                ]
                name: row.file.shortName
                sizeText: row.file.bytes > 0 ? row.file.sizeText : ""

                Divider {
                    anchors { left: parent.left; leftMargin: 68; right: parent.right; bottom: parent.bottom }
                    visible: row.index < list.count - 1
                }
            }
            ScrollBar { target: list }
        }
    }
}
