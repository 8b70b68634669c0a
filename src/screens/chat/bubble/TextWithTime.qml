import QtQuick
import Kolta.Ui
import Kolta.Screens

// A text with the time on its last line, where there is room.
ContentItem {
    id: line

    property messageText content

    implicitWidth: both.implicitWidth
    implicitHeight: both.implicitHeight

    TextWithTrailing {
        id: both
        width: line.width
        maximumInlineWidth: line.maximumWidth
        text: MessageText {
            id: text
            objectName: "messageText"
            maximumWidth: line.maximumWidth
            content: line.content
            isRevealed: line.row.isRevealed
            onRevealedChanged: line.row.isRevealed = isRevealed
        }
        trailing: MessageTime { row: line.row }
        below: MessageReactions { row: line.row }
    }
    MessageEffect {
        row: line.row
        moved: text
    }
}
