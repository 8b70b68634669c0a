import QtQuick
import Kolta.Ui
import Kolta.Screens

// Stands for a story that can't be shown yet.
Item {
    id: placeholder

    property storyLook look
    property bool isOverPicture: false      // that of the story before, which is about to make way
    readonly property storyUploadLook upload: look.upload
    property bool isLate: false

    onVisibleChanged: isLate = false

    Timer {
        running: placeholder.visible
        interval: 400
        onTriggered: placeholder.isLate = true
    }
    Loader {
        anchors.fill: parent
        active: placeholder.visible && !placeholder.isOverPicture && placeholder.look.thumbnailUrl !== ""
        sourceComponent: Item {
            clip: true

            Item {
                id: backdrop
                anchors.fill: parent

                CachedImage {
                    id: thumbnail
                    anchors.fill: parent
                    scale: 1.06
                    url: placeholder.look.thumbnailUrl
                    sourceSize: Qt.size(48, 48)             // soft even where nothing is blurred
                }
            }
            LiteBlur {
                anchors.fill: parent
                visible: thumbnail.status === Image.Ready
                backdrop: backdrop
                sigma: 28

                Rectangle {
                    anchors.fill: parent
                    color: Qt.alpha("black", 0.35)
                }
            }
        }
    }
    Column {
        objectName: "storyLoader"
        anchors.centerIn: parent
        visible: !placeholder.isOverPicture || placeholder.isLate
        spacing: 12

        Rectangle {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 56
            height: 56
            radius: 28
            color: Qt.alpha("black", 0.45)

            HoneycombLoader {
                readonly property color color: placeholder.upload.isUnderWay ? Theme.sendingStoryColor : "white"

                anchors.centerIn: parent
                size: 32
                strokeWidth: 2.5
                progress: placeholder.upload.isUnderWay ? placeholder.upload.progress : null
                colors: [color, color]
            }
            Label {
                anchors.centerIn: parent
                visible: placeholder.upload.isUnderWay
                text: placeholder.upload.percent + "%"
                color: "white"
                font { pixelSize: 11; weight: 600 }
            }
        }
        Label {
            anchors.horizontalCenter: parent.horizontalCenter
            text: placeholder.upload.isUnderWay ? Texts.shownStoryIsSent : Texts.shownStoryLoads
            color: "white"
            font { pixelSize: 13; weight: 500 }
        }
    }
}
