import QtQuick
import Kolta.Screens

// A text alone. Large emoji stand on their author's side.
ContentItem {
    id: item

    property messageText content

    implicitWidth: text.implicitWidth
    implicitHeight: text.implicitHeight

    MessageText {
        id: text
        x: item.row.look.layout.isJumbo && item.row.look.isMine ? item.width - width : 0
        width: Math.min(implicitWidth, item.width)
        opacity: moving.item && moving.item.isShown ? 0 : 1         // it can still be selected
        maximumWidth: item.maximumWidth
        content: item.content
        isRevealed: item.row.isRevealed
        onRevealedChanged: item.row.isRevealed = isRevealed
    }
    Loader {
        id: moving

        readonly property string emoji: item.content.loneEmoji
        readonly property string file: emoji !== "" && ReactionMotion.changes >= 0 ? ReactionMotion.animationOf(emoji) : ""

        anchors.fill: text
        active: file !== ""
        sourceComponent: LoneEmoji {
            row: item.row
            source: moving.file
        }
    }
}
