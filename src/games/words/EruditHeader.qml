import QtQuick
import Kolta.Ui

// What is left in the bag, and the players with their scores; an arrow stands below the one who is to move.
Rectangle {
    id: header

    required property var scene
    signal backPressed()

    implicitHeight: players.y + players.height + 2 + arrow.height + 8
    gradient: Gradient {
        GradientStop { position: 0; color: EruditColors.headerTop }
        GradientStop { position: 1; color: EruditColors.header }
    }

    Label {
        id: bag
        objectName: "eruditBagLine"
        anchors.horizontalCenter: parent.horizontalCenter
        y: 28
        visible: text !== ""
        text: header.scene.bagLine
        color: Qt.alpha("white", 0.85)
        font { pixelSize: 13; weight: 600 }
    }
    IconButton {
        objectName: "backButton"
        y: players.y + 3
        width: 44
        height: 46
        icon: "arrow_back"
        color: "white"
        label: Texts.eruditBack
        onClicked: header.backPressed()
    }
    Row {
        id: players

        readonly property real share: width / Math.max(1, header.scene.playerCount)

        x: 44
        y: bag.visible ? bag.y + bag.height + 12 : 32
        width: parent.width - 2 * x

        Repeater {
            model: header.scene.playerCount

            EruditPlayerChip {
                required property int index

                objectName: "eruditPlayer" + index
                width: players.share
                player: header.scene.chip(index)
                hasTurn: index === header.scene.turnIndex
            }
        }
    }
    TurnArrowPainter {
        id: arrow

        property real place: header.scene.turnIndex     // among the players, also between two of them

        objectName: "eruditTurnArrow"
        x: players.x + (place + 0.5) * players.share - width / 2
        y: players.y + players.height + 2
        width: 22
        height: 10
        visible: header.scene.turnIndex >= 0

        Behavior on place {
            enabled: arrow.place >= 0
            NumberAnimation { duration: Motion.ms(420); easing.type: Easing.OutQuint }
        }
    }
}
