import QtQuick
import Kolta.Ui

// How often a story was seen, on a dark pill.
Rectangle {
    id: chip

    property int count
    property bool isSmall: false

    objectName: "storyViewCount"
    width: line.width + (isSmall ? 10 : 24)
    height: isSmall ? 18 : 32
    radius: height / 2
    color: Qt.alpha("black", 0.55)

    Row {
        id: line
        anchors.centerIn: parent
        spacing: chip.isSmall ? 3 : 6

        Icon {
            anchors.verticalCenter: parent.verticalCenter
            name: "visibility"
            size: chip.isSmall ? 12 : 18
            color: "white"
        }
        Label {
            anchors.verticalCenter: parent.verticalCenter
            text: chip.count
            color: "white"
            font { pixelSize: chip.isSmall ? 11 : 14; weight: 600 }
        }
    }
}
