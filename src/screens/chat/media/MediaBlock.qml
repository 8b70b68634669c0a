import QtQuick
import Kolta.Ui
import Kolta.Screens

// The pictures and videos of a message or of an album.
MediaGrid {
    id: block

    readonly property bool isBlock: content.isAlone || content.isAlbum
    readonly property messageLook look: row.look
    readonly property real least: isBlock ? 0 : 12
    readonly property bool reachesEnd: content.isAlone || !content.isAlbum      // the bubble's lower corners are its own

    corners: Qt.vector4d(16, 16,
                         reachesEnd && look.isMine && look.isLastInRun ? Math.max(1, least) : 16,
                         reachesEnd && !look.isMine && look.isLastInRun ? Math.max(1, least) : 16)
    implicitWidth: isBlock ? maximumWidth : Math.min(246, maximumWidth)
    implicitHeight: blockHeight
    clip: implicitHeight !== blockHeight
    Behavior on implicitHeight {
        enabled: block.isMoving
        NumberAnimation { duration: Motion.ms(220); easing.type: Easing.OutCubic }
    }

    Repeater {
        model: block.cells
        MediaTileView {
            required property mediaCell record
            grid: block
            cell: record
        }
    }
    Loader {
        anchors { right: parent.right; rightMargin: 8; bottom: parent.bottom; bottomMargin: 6 }
        active: block.content.isAlone
        sourceComponent: TimeChip { row: block.row }
    }
}
