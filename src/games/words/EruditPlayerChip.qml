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
    EruditLine {
        x: 2
        width: chip.width - 4
        text: chip.player.name
        color: Qt.alpha("white", chip.hasTurn ? 1 : 0.7)
        size: 11
    }
}
