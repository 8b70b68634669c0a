import QtQuick
import Kolta.Ui
import Kolta.Screens

// A pack of custom emoji: what is in it, and whether the user has it.
Sheet {
    id: sheet

    property alias packId: card.packId

    objectName: "emojiPackSheet"

    EmojiPackCard {
        id: card
    }
    Item {
        width: parent.width
        height: 0.6 * sheet.height - 2 * sheet.padding - 12

        RichText {
            id: title
            objectName: "emojiPackTitle"
            anchors { left: parent.left; right: action.visible ? action.left : parent.right; rightMargin: 8; verticalCenter: action.verticalCenter }
            text: card.title
            font { pixelSize: 18; weight: 600 }
            maximumLineCount: 1
            Accessible.role: Accessible.StaticText
            Accessible.name: text
        }
        TextButton {
            id: action
            objectName: "emojiPackButton"
            anchors.right: parent.right
            visible: card.isLoaded
            enabled: !card.isBusy
            text: card.isInstalled ? Texts.removeEmojiPack : Texts.addEmojiPack
            textColor: card.isInstalled ? Theme.dangerColor : Theme.accentTextColor
            onClicked: card.toggle()
        }
        CustomEmojiGrid {
            id: grid
            objectName: "packGrid"
            anchors { left: parent.left; right: parent.right; top: action.bottom; bottom: parent.bottom; topMargin: 8 }
            model: card.emojis
            delegate: Item {
                width: grid.cellWidth
                height: grid.cellHeight

                EmojiStatusIcon {
                    anchors.centerIn: parent
                    status: modelData
                    size: 40
                    color: Theme.foregroundColor
                }
            }
        }
        Loader {
            anchors.centerIn: grid
            active: !card.isLoaded && !card.isMissing
            sourceComponent: HoneycombLoader {
                size: 28
                strokeWidth: 2
                colors: [Theme.textSecondaryColor, Theme.textSecondaryColor]
            }
        }
    }
}
