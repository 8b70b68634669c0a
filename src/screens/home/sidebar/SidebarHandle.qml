import QtQuick
import Kolta.Ui

// The edge between the sidebar and what stands beside it. It can be dragged.
Item {
    id: handle

    required property real sidebarWidth
    readonly property alias lineWidth: line.width
    signal dragged(real from, real distance)

    width: 8

    Divider {
        id: line
        width: thickness
        height: parent.height
    }
    MouseArea {
        property real grabbedAt
        property real widthBefore

        anchors.fill: parent
        cursorShape: Qt.SizeHorCursor
        preventStealing: true
        onPressed: mouse => {
            grabbedAt = mapToItem(null, mouse.x, 0).x
            widthBefore = handle.sidebarWidth
        }
        onPositionChanged: mouse => handle.dragged(widthBefore, mapToItem(null, mouse.x, 0).x - grabbedAt)
    }
}
