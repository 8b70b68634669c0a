import QtQuick
import Kolta.Ui

// A player at the end of the game.
Column {
    id: medallion

    required property var player
    property int place: 0

    spacing: 2
    NumberAnimation on scale {
        from: 0
        to: 1
        duration: Motion.ms(750 + 140 * medallion.place)
        easing { type: Easing.OutElastic; period: 0.4 }
    }

    Item {
        width: parent.width
        height: 120

        RoundedBox {
            id: disc
            anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; bottomMargin: 6 }
            width: medallion.player.isWinner ? 84 : 64
            height: width
            radius: width / 2
            color: medallion.player.isWinner ? EruditColors.gold : Qt.alpha("white", 0.5)
            shadowColor: Qt.alpha("black", 0.25)
            shadowOffset: 4
            shadowBlur: 12

            EruditAvatar {
                anchors.centerIn: parent
                size: disc.width - (medallion.player.isWinner ? 8 : 4)
                player: medallion.player
            }
        }
        RichText {
            anchors { horizontalCenter: parent.horizontalCenter; bottom: disc.top; bottomMargin: -4 }
            visible: medallion.player.isWinner
            text: "👑"
            font.pixelSize: 26
        }
    }
    Line {
        text: medallion.player.name
    }
    Line {
        visible: text !== "" || medallion.place > 2         // all scores stand in one line
        text: medallion.player.medal
        size: 18
    }
    Line {
        text: medallion.player.score
        size: medallion.player.isWinner ? 28 : 22
        weight: 800
    }

    component Line: EruditLine {
        x: 2
        width: parent.width - 4
        color: "white"
    }
}
