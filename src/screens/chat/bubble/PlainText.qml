import QtQuick
import Kolta.Screens

// A text alone. Large emoji stand on their author's side.
ContentItem {
    id: line

    property messageText content

    implicitWidth: text.implicitWidth
    implicitHeight: text.implicitHeight

    MessageText {
        id: text
        x: line.row.look.layout.isJumbo && line.row.look.isMine ? line.width - width : 0
        width: Math.min(implicitWidth, line.width)
        opacity: moving.item && moving.item.isShown ? 0 : 1         // it can still be selected
        maximumWidth: line.maximumWidth
        content: line.content
        isRevealed: line.row.isRevealed
        onRevealedChanged: line.row.isRevealed = isRevealed
    }
    MessageEffect {
        row: line.row
        moved: text
    }
    Loader {
        id: moving

        readonly property string emoji: line.content.loneEmoji
        readonly property string file: emoji !== "" && ReactionMotion.changes >= 0 ? ReactionMotion.animationOf(emoji) : ""

        anchors.fill: text
        active: file !== ""
        sourceComponent: LoneEmoji {
            row: line.row
            source: moving.file
        }
    }
}
