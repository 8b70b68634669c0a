import QtQuick
import Kolta.Ui
import Kolta.Screens

// A file of a message in one line: its picture, where it has one, and what it is.
Item {
    id: line

    property quotePreview file

    implicitWidth: label.x + label.implicitWidth
    implicitHeight: thumbnail.visible ? thumbnail.height : 24

    QuoteThumbnail {
        id: thumbnail
        visible: preview.thumbnailUrl !== ""
        preview: line.file
        size: 40
    }
    Icon {
        id: icon
        anchors.verticalCenter: parent.verticalCenter
        visible: !thumbnail.visible
        name: "attach_file"
        size: 18
        color: Theme.textSecondaryColor
    }
    RichText {
        id: label
        x: thumbnail.visible ? 50 : 24
        width: line.width - x
        anchors.verticalCenter: parent.verticalCenter
        text: line.file.label
        font.pixelSize: 15
        maximumLineCount: 1
    }
}
