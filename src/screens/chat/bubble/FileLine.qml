import QtQuick
import Kolta.Ui
import Kolta.Screens

// A file of a message in one line: its picture, where it has one, and what it is.
ContentItem {
    id: line

    property quotePreview content

    implicitWidth: label.x + label.implicitWidth
    implicitHeight: (thumbnail.visible ? thumbnail.height : 24) + 6

    QuoteThumbnail {
        id: thumbnail
        visible: preview.thumbnailUrl !== ""
        preview: line.content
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
        text: line.content.label
        font.pixelSize: 15
        maximumLineCount: 1
    }
}
