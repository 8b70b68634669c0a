import QtQuick
import Kolta.Ui
import Kolta.Screens

// A text with the time on its last line, where there is room.
ContentItem {
    id: item

    property messageText content

    implicitWidth: both.implicitWidth
    implicitHeight: both.implicitHeight

    TextWithTrailing {
        id: both
        width: item.width
        maximumInlineWidth: item.maximumWidth
        text: MessageText {
            objectName: "messageText"
            maximumWidth: item.maximumWidth
            content: item.content
            isRevealed: item.row.isRevealed
            onRevealedChanged: item.row.isRevealed = isRevealed
        }
        trailing: MessageTime { row: item.row }
    }
}
