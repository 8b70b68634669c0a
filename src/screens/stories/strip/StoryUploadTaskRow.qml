import QtQuick
import Kolta.Ui
import Kolta.Screens

FocusScope {
    id: row

    required property int index
    required property storyUploadRow record
    readonly property color color: [Theme.textSecondaryColor, Theme.compressingStoryColor, Theme.sendingStoryColor,
                                    Theme.accentTextColor, Theme.refusalColor][record.status]
    signal retried()
    signal removed()

    objectName: "storyUpload" + index
    height: Math.max(52, words.height) + 24

    Divider {
        x: words.x
        width: parent.width - x
        visible: row.index > 0
    }
    Rectangle {
        id: thumbnail
        x: 16
        anchors.verticalCenter: parent.verticalCenter
        width: 52
        height: 52
        radius: 10
        color: Theme.unloadedPictureColor

        Icon {
            anchors.centerIn: parent
            visible: picture.status !== Image.Ready
            name: row.record.isVideo ? "videocam" : "image"
            color: Qt.alpha("white", 0.54)
        }
        CachedImage {
            id: picture
            anchors.fill: parent
            url: row.record.picture
            kind: "file"
            roundness: 2 * thumbnail.radius / width
            sourceSize: Qt.size(width, height)
        }
    }
    Column {
        id: words
        anchors { left: thumbnail.right; leftMargin: 12; right: buttons.left; rightMargin: 8; verticalCenter: parent.verticalCenter }
        spacing: 6

        Row {
            spacing: 8

            Rectangle {
                id: pill
                width: status.implicitWidth + 16
                height: 20
                radius: 10
                color: Qt.alpha(row.color, 0.16)

                Label {
                    id: status
                    objectName: "storyUploadStatus"
                    anchors.centerIn: parent
                    text: row.record.label
                    color: row.color
                    font { pixelSize: 11; weight: 600 }
                }
            }
            Label {
                anchors.verticalCenter: parent.verticalCenter
                width: words.width - pill.width - 8
                text: row.record.age
                color: Theme.textSecondaryColor
                font.pixelSize: 12
            }
        }
        Label {
            objectName: "storyUploadDetail"
            width: parent.width
            visible: text !== ""
            text: row.record.detail
            color: row.record.hasFailed ? row.color : Theme.textSecondaryColor
            font.pixelSize: 12
            wrapMode: Text.Wrap
            maximumLineCount: 2
        }
        Rectangle {
            width: parent.width
            height: 3
            radius: 1.5
            visible: row.record.isAtWork
            color: Qt.alpha(row.color, 0.2)

            Rectangle {
                width: parent.width * row.record.progress
                height: parent.height
                radius: parent.radius
                color: row.color
            }
        }
    }
    Row {
        id: buttons
        anchors { right: parent.right; rightMargin: 8; verticalCenter: parent.verticalCenter }

        IconButton {
            objectName: "retryStoryUpload"
            visible: row.record.hasFailed
            icon: "refresh"
            iconSize: 22
            label: Texts.retryStoryUpload
            onClicked: row.retried()
        }
        IconButton {
            objectName: "removeStoryUpload"
            icon: "delete_outline"
            iconSize: 22
            color: Theme.refusalColor
            label: Texts.removeStoryUpload
            onClicked: row.removed()
        }
    }
}
