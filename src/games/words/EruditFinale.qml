import QtQuick
import Kolta.Ui

// Lies over a game that has ended: who has won, the places, and the ways on.
Rectangle {
    id: finale

    required property var scene
    property bool isRematching: false
    signal rematchWanted()
    signal boardWanted()
    signal leaving()

    objectName: "eruditFinale"
    gradient: Gradient {
        GradientStop { position: 0; color: EruditColors.finaleTop }
        GradientStop { position: 1; color: EruditColors.finaleBottom }
    }
    NumberAnimation on opacity { from: 0; to: 1; duration: Motion.ms(380); easing: Motion.easeOut }

    PointerShield { anchors.fill: parent }
    Flickable {
        id: view
        anchors { left: parent.left; right: parent.right; top: parent.top; topMargin: 32; bottom: buttons.top; bottomMargin: 8 }
        contentHeight: Math.max(height, result.height)
        interactive: contentHeight > height
        boundsBehavior: Flickable.StopAtBounds
        clip: interactive

        Column {
            id: result
            x: 8
            y: Math.round((view.contentHeight - height) / 2)
            width: view.width - 16
            spacing: finale.height < 600 ? 12 : 28

            EruditLine {
                objectName: "eruditFinaleTitle"
                width: parent.width
                text: finale.scene.finaleTitle
                color: "white"
                size: 30
                smallestSize: 18
                weight: 800
            }
            Row {
                anchors.horizontalCenter: parent.horizontalCenter

                Repeater {
                    model: finale.scene.playerCount

                    EruditMedallion {
                        required property int index

                        width: Math.min(140, result.width / finale.scene.playerCount)
                        player: finale.scene.medallion(index)
                        place: index
                    }
                }
            }
            EruditLine {
                objectName: "eruditReward"
                width: parent.width
                visible: text !== ""
                text: finale.scene.rewardLine
                color: "white"
                size: 16
            }
        }
    }
    Column {
        id: buttons
        anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; bottomMargin: 16 }
        width: Math.min(parent.width - 48, 420)
        spacing: 4

        Button {
            objectName: "eruditRematchButton"
            width: parent.width
            height: 50
            enabled: finale.scene.canRematch && !isBusy
            isBusy: finale.isRematching
            text: Texts.eruditRematch
            color: EruditColors.gold
            textColor: EruditColors.letter
            font { pixelSize: 17; weight: 800 }
            onClicked: finale.rematchWanted()
        }
        TextButton {
            objectName: "eruditSeeBoardButton"
            width: parent.width
            text: Texts.eruditSeeBoard
            textColor: "white"
            onClicked: finale.boardWanted()
        }
        TextButton {
            objectName: "eruditLeaveButton"
            width: parent.width
            text: Texts.eruditExit
            textColor: Qt.alpha("white", 0.8)
            onClicked: finale.leaving()
        }
    }
}
