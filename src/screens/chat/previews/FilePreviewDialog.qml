import QtQuick
import Kolta.Ui
import Kolta.Screens

// One file before it is sent as a document.
SendPreviewDialog {
    id: dialog

    readonly property previewedFile file: preview.file

    title: Texts.sendFileTitle

    RoundedBox {
        width: parent.width
        implicitHeight: row.implicitHeight
        radius: 16
        color: Theme.cardColor

        SendFileRow {
            id: row
            width: parent.width
            leading: SendFileIcon {
                icon: dialog.file.icon
                tint: dialog.file.color
            }
            name: dialog.file.name
            sizeText: dialog.file.sizeText
        }
    }
}
