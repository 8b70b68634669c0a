import QtQuick
import Kolta.Ui
import Kolta.Screens

// The message that another one answers.
ContentItem {
    id: quote

    property quotedMessage content
    readonly property bool hasThumbnail: content.preview.thumbnailUrl !== ""
    readonly property real textLeft: hasThumbnail ? thumbnail.x + thumbnail.width + 8 : bar.x + bar.width + 8

    implicitWidth: textLeft + Math.max(name.implicitWidth, label.implicitWidth) + 10
    implicitHeight: Math.max(bar.height, lines.height) + 12

    Rectangle {
        anchors.fill: parent
        radius: 8
        color: quote.row.look.isMine ? Theme.selectedColor : Qt.alpha(Theme.cardColor, 0.3)
    }
    Rectangle {
        id: bar
        x: 8
        anchors.verticalCenter: parent.verticalCenter
        width: 2
        height: 32
        radius: 1
        color: Theme.accentColor
    }
    Loader {
        id: thumbnail
        x: 18
        anchors.verticalCenter: parent.verticalCenter
        width: 32
        height: 32
        active: quote.hasThumbnail
        sourceComponent: QuoteThumbnail { preview: quote.content.preview }
    }
    Column {
        id: lines
        x: quote.textLeft
        width: quote.width - x - 10
        anchors.verticalCenter: parent.verticalCenter

        Text {
            id: name
            objectName: "quotedName"
            width: parent.width
            text: quote.content.author
            color: Theme.accentTextColor
            font { pixelSize: 12; weight: 600 }
            elide: Text.ElideRight
            textFormat: Text.PlainText
        }
        RichText {
            id: label
            width: parent.width
            text: quote.content.preview.label
            color: Qt.alpha(Theme.foregroundColor, 0.7)
            font.pixelSize: 12
            maximumLineCount: 1
        }
    }
    MouseArea {
        objectName: "replyQuote"
        anchors.fill: parent
        cursorShape: Qt.PointingHandCursor
        onClicked: quote.row.messages.jumpTo(quote.content.id)
    }
}
