import QtQuick
import Kolta.Screens

// A text with blocks of code.
ContentItem {
    id: item

    property messageText content

    implicitWidth: text.implicitWidth
    implicitHeight: text.implicitHeight

    MessageBlocks {
        id: text
        width: item.width
        maximumWidth: item.maximumWidth
        content: item.content
        isRevealed: item.row.isRevealed
        onIsRevealedChanged: item.row.isRevealed = isRevealed
    }
    MessageEffect {
        row: item.row
        moved: text
    }
}
