import QtQuick
import Kolta.Ui

// Shows the word and what it brings once more before it is played.
Dialog {
    id: dialog

    required property EruditGame game
    property var tiles: []
    property string label

    radius: 20
    padding: 16
    onOpened: {
        tiles = game.shownWord
        label = game.mainLabel
    }
    onAccepted: {
        close()
        game.moves.playWord()
    }

    Connections {                           // the game has gone on: it would no longer be the move that is shown
        target: dialog.game
        function onChanged() {
            const letters = word => word.map(tile => tile.letter).join("")
            if (!dialog.game.canPressMain || letters(dialog.game.shownWord) !== letters(dialog.tiles))
                dialog.close()
        }
    }
    IconButton {
        objectName: "eruditDismissWord"
        anchors.right: parent.right
        width: 32
        height: 32
        icon: "close"
        color: EruditColors.bad
        label: Texts.eruditClose
        onClicked: dialog.close()
    }
    Item {
        width: parent.width
        height: 58

        Row {
            anchors.horizontalCenter: parent.horizontalCenter
            spacing: 4
            scale: Math.min(1, parent.width / Math.max(1, width))

            Repeater {
                model: dialog.tiles

                EruditTileView {
                    required property var modelData

                    size: 46
                    square: true
                    letter: modelData.letter
                    value: modelData.isBlank ? 0 : modelData.value
                }
            }
        }
    }
    EruditButton {
        objectName: "eruditConfirmWord"
        width: parent.width
        text: dialog.label
        onClicked: dialog.accepted()
    }
}
