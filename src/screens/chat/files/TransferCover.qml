import QtQuick
import Kolta.Ui

// Lies on a file's card while the file is on its way out of the program.
Rectangle {
    id: cover

    required property var transfer          // a FileTransfer

    objectName: "transfer"
    radius: 12
    color: Qt.alpha("black", 0.6)

    Column {
        anchors.centerIn: parent

        HoneycombLoader {
            anchors.horizontalCenter: parent.horizontalCenter
            size: 28
            strokeWidth: 2.5
            progress: cover.transfer.progress > 0 ? cover.transfer.progress : null
            colors: ["white", "white"]
            trackColor: Qt.alpha("white", 0.24)
        }
        Label {
            anchors.horizontalCenter: parent.horizontalCenter
            topPadding: 6
            visible: cover.transfer.progress > 0
            text: Math.floor(cover.transfer.progress * 100) + "%"
            color: "white"
            font { pixelSize: 11; weight: 600 }
        }
        Label {
            anchors.horizontalCenter: parent.horizontalCenter
            topPadding: 2
            visible: text !== ""
            text: cover.transfer.status
            color: Qt.alpha("white", 0.7)
            font.pixelSize: 9
        }
    }
}
