import QtQuick
import Kolta.Ui
import Kolta.Screens

// The story that a message answers. A click opens it.
ContentItem {
    id: pill

    property answeredStory content

    implicitWidth: lines.x + Math.max(title.implicitWidth, label.implicitWidth) + 8
    implicitHeight: Math.max(bar.height, lines.height) + 12

    Rectangle {
        anchors.fill: parent
        radius: 8
        color: pill.row.look.isMine ? Theme.selectedColor : Qt.alpha(Theme.cardColor, 0.3)
    }
    Pressable {
        objectName: "storyReplyPill"
        anchors.fill: parent
        radius: 8
        activeFocusOnTab: false
        cursorShape: Qt.PointingHandCursor
        onClicked: StoryViewer.openAnswered(pill.content.authorId, pill.content.storyId, pill)
    }
    Rectangle {
        id: bar
        x: 8
        anchors.verticalCenter: parent.verticalCenter
        width: 2
        height: 30
        radius: 1
        color: Theme.accentColor
    }
    Column {
        id: lines
        x: 18
        width: pill.width - x - 8
        anchors.verticalCenter: parent.verticalCenter

        Label {
            id: title
            objectName: "storyReplyTitle"
            width: parent.width
            text: pill.row.look.isMine ? Texts.youAnsweredStory : Texts.theyAnsweredStory
            color: Theme.accentTextColor
            font { pixelSize: 12; weight: 600 }
        }
        RichText {
            id: label
            objectName: "storyReplyLabel"
            width: parent.width
            text: pill.content.label
            color: Qt.alpha(Theme.foregroundColor, 0.7)
            font.pixelSize: 12
            maximumLineCount: 1
        }
    }
}
