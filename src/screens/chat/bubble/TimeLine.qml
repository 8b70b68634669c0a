import QtQuick
import Kolta.Screens

// The time in a row of its own, beside the reactions. Some lie below the bubble.
ContentItem {
    id: line

    implicitWidth: time.implicitWidth + (reactions.implicitWidth > 0 ? reactions.implicitWidth + 8 : 0)
    implicitHeight: Math.max(time.implicitHeight, reactions.height)

    MessageReactions {
        id: reactions
        width: Math.min(implicitWidth, Math.max(0, line.width - time.width - 8))
        row: line.row
        isWanted: !line.row.look.layout.hasReactionsBelow
    }
    MessageTime {
        id: time
        x: line.row.look.isMine || !line.row.look.layout.isLoose ? line.width - width : 0
        anchors.bottom: parent.bottom
        row: line.row
    }
}
