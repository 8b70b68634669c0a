import QtQuick
import Kolta.Ui
import Kolta.Screens

// The chooser that stands beside an open chat. Where there is no room beside it, it lies over the messages.
Loader {
    id: side

    required property ChatScreenItem screen
    required property Item conversation     // null until the chat is open
    readonly property Chooser chooser: conversation === null ? null : [screen.choosers.emoji, screen.choosers.stickers].find(chooser => chooser.isDocked) ?? null
    readonly property bool isShown: chooser !== null && conversation.canWrite
    readonly property bool isBeside: isShown && screen.width - chooser.width >= 360
    readonly property real room: isBeside ? chooser.width : 0

    anchors.bottomMargin: isShown && !isBeside ? conversation.bottomBarHeight : 0
    active: isShown
    enabled: isShown && !conversation.isSelecting
    sourceComponent: chooser === screen.choosers.stickers ? stickers : emoji

    Component {
        id: emoji
        SidePanel {
            objectName: "emojiPanel"
            chooser: side.screen.choosers.emoji
            title: Texts.emojiPanel
            content: Component { ComposerEmoji { composer: side.screen.composer; hasEraser: true } }
        }
    }
    Component {
        id: stickers
        SidePanel {
            objectName: "stickerPanel"
            chooser: side.screen.choosers.stickers
            title: Texts.stickerPanel
            content: Component { ComposerStickers { composer: side.screen.composer; chooser: side.screen.choosers.stickers } }
        }
    }
}
