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
        maximumWidth: item.maximumWidth
        content: item.content
        isRevealed: item.row.isRevealed
        onRevealedChanged: item.row.isRevealed = isRevealed
    }
}
