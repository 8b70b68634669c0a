import QtQuick
import Kolta.Ui

// Drags the edge of the sidebar.
Item {
    id: handle

    signal dragged(real dx)

    width: 8

    Rectangle {
        anchors.horizontalCenter: parent.horizontalCenter
        width: 1
        height: parent.height
        color: Theme.hoverColor
    }
    MouseArea {
        property real grabbedAt

        anchors.fill: parent
        cursorShape: Qt.SizeHorCursor
        preventStealing: true
        onPressed: mouse => grabbedAt = mapToItem(null, mouse.x, 0).x
        onPositionChanged: mouse => {
            const x = mapToItem(null, mouse.x, 0).x
            const dx = x - grabbedAt
            grabbedAt = x
            if (dx !== 0)
                handle.dragged(dx)
        }
    }
}
