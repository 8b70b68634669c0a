import QtQuick
import Kolta.Ui
import Kolta.Screens

// One picture or video before it is sent.
SendPreviewDialog {
    id: dialog

    readonly property previewedFile file: preview.file

    title: file.isVideo ? Texts.sendVideo : Texts.sendImage
    subtitle: preview.summary
    maximumWidth: 460
    closesOnPressOutside: false

    Item {
        id: box

        readonly property size pixels: dialog.file.pixels
        readonly property real widthLeft: Math.min(1, width / Math.max(1, pixels.width))

        anchors.fill: parent
        implicitHeight: Math.max(160, Math.min(pixels.height * widthLeft, 380))

        RoundedImage {
            id: picture

            readonly property real share: Math.min(box.widthLeft, box.height / Math.max(1, box.pixels.height))

            objectName: "previewedPicture"
            anchors.centerIn: parent
            width: Math.max(1, Math.round(box.pixels.width * share))
            height: Math.max(1, Math.round(box.pixels.height * share))
            url: dialog.file.picturePath
            kind: "file"
            radius: Math.min(16, width / 8, height / 8)     // leaves something of a tiny one
            sourceSize: Qt.size(width, height)
        }
        Icon {
            id: broken
            objectName: "brokenPicture"
            anchors.centerIn: parent
            visible: dialog.file.isImage && (dialog.file.picturePath === "" || picture.status === Image.Error)
            name: "broken_image"
            size: 48
            color: Theme.textSecondaryColor
        }
        EditFab {
            objectName: "editPicture"
            anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; bottomMargin: 12 }
            visible: dialog.file.isImage && !broken.visible
            onClicked: dialog.preview.edit()
        }
        Loader {
            anchors.fill: parent
            active: dialog.file.isVideo
            sourceComponent: RoundedBox {
                radius: 16
                color: Theme.cardColor

                Column {
                    anchors.centerIn: parent
                    spacing: 8
                    Icon {
                        anchors.horizontalCenter: parent.horizontalCenter
                        name: "videocam"
                        size: 40
                        color: Theme.textSecondaryColor
                    }
                    Label {
                        objectName: "videoName"
                        width: Math.min(implicitWidth, box.width - 32)
                        text: dialog.file.name
                        color: Theme.textSecondaryColor
                        font.pixelSize: 13
                    }
                }
            }
        }
    }
}
