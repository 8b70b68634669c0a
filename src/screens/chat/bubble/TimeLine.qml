import QtQuick
import Kolta.Screens

// The time in a row of its own, beside the reactions. Those to large emoji lie below it.
ContentItem {
    id: line

    readonly property bool isJumbo: row.look.layout.isJumbo

    implicitWidth: time.implicitWidth + (reactions.implicitWidth > 0 ? reactions.implicitWidth + 8 : 0)
    implicitHeight: Math.max(time.implicitHeight, reactions.height)

    MessageReactions {
        id: reactions
        width: Math.min(implicitWidth, Math.max(0, line.width - time.width - 8))
        row: line.row
        isWanted: !line.isJumbo
    }
    MessageTime {
        id: time
        x: line.row.look.isMine || !line.isJumbo ? line.width - width : 0
        anchors.bottom: parent.bottom
        row: line.row
    }
}
