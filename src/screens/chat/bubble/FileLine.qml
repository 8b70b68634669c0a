import QtQuick
import Kolta.Ui
import Kolta.Screens

// A file of a message in one line: its picture, where it has one, and what it is.
ContentItem {
    id: line

    property quotePreview content
    readonly property bool hasThumbnail: content.thumbnailUrl !== ""

    implicitWidth: label.x + label.implicitWidth
    implicitHeight: (hasThumbnail ? thumbnail.height : 24) + 6

    QuoteThumbnail {
        id: thumbnail
        visible: line.hasThumbnail
        preview: line.content
        size: 40
    }
    Icon {
        id: icon
        anchors.verticalCenter: parent.verticalCenter
        visible: !line.hasThumbnail
        name: "attach_file"
        size: 18
        color: Theme.textSecondaryColor
    }
    RichText {
        id: label
        x: line.hasThumbnail ? 50 : 24
        width: line.width - x
        anchors.verticalCenter: parent.verticalCenter
        text: line.content.label
        font.pixelSize: 15
        maximumLineCount: 1
    }
}
