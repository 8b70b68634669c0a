import QtQuick
import Kolta.Ui
import Kolta.Screens

// How far an own story has got. One that has failed is sent again from here.
Pressable {
    id: pill

    property storyUploadLook upload

    objectName: "storyUploadPill"
    width: line.width + 20
    height: 26
    radius: height / 2
    isOnDark: true
    enabled: upload.hasFailed
    Accessible.role: Accessible.Button
    Accessible.name: upload.text

    Rectangle {
        anchors.fill: parent
        z: -1
        radius: pill.radius
        color: pill.upload.hasFailed ? Theme.unsentStoryColor : Qt.alpha("black", 0.55)
    }
    Row {
        id: line
        anchors.centerIn: parent
        spacing: 6

        Icon {
            anchors.verticalCenter: parent.verticalCenter
            visible: pill.upload.hasFailed
            name: "refresh"
            size: 14
            color: "white"
        }
        HoneycombLoader {
            anchors.verticalCenter: parent.verticalCenter
            visible: !pill.upload.hasFailed
            size: 10
            strokeWidth: 1.5
            progress: pill.upload.isWaiting ? null : pill.upload.progress
            colors: [Theme.sendingStoryColor, Theme.sendingStoryColor]
        }
        Label {
            objectName: "storyUploadText"
            text: pill.upload.text
            color: "white"
            font { pixelSize: 12; weight: 500 }
        }
    }
}
