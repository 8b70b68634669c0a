import QtQuick
import Kolta.Ui

Column {
    id: chip

    required property var player
    property bool hasTurn: false

    Rectangle {
        anchors.horizontalCenter: parent.horizontalCenter
        width: 52
        height: 52
        radius: 26
        color: Qt.alpha(EruditColors.turnRing, chip.hasTurn ? 1 : 0)

        EruditAvatar {
            anchors.centerIn: parent
            size: 46
            player: chip.player
        }
    }
    Label {
        anchors.horizontalCenter: parent.horizontalCenter
        topPadding: 2
        text: chip.player.score
        color: "white"
        font { pixelSize: 16; weight: 800 }
    }
    Label {
        anchors.horizontalCenter: parent.horizontalCenter
        width: Math.min(implicitWidth, chip.width - 4)
        height: 14                          // an emoji in a name would make the line higher
        text: chip.player.name
        color: Qt.alpha("white", chip.hasTurn ? 1 : 0.7)
        font { pixelSize: 11; weight: 600 }
        maximumLineCount: 1
    }
}
