import QtQuick
import Kolta.Ui

// Where a film or a sound is, and another place in it. Both count alike, as in milliseconds.
Item {
    id: slider

    property real length: 0
    property real position: 0
    property color color: "white"
    signal sought(real position)

    readonly property real fraction: Math.max(0, Math.min(position / Math.max(1, length), 1))
    function seekTo(x) { sought(Math.max(0, Math.min(x / width, 1)) * length) }

    implicitHeight: 24

    Rectangle {
        anchors { left: parent.left; right: parent.right; verticalCenter: parent.verticalCenter }
        height: 3
        radius: 1.5
        color: Qt.alpha(slider.color, 0.24)
    }
    Rectangle {
        anchors.verticalCenter: parent.verticalCenter
        width: slider.fraction * slider.width
        height: 3
        radius: 1.5
        color: slider.color
    }
    Rectangle {
        x: slider.fraction * slider.width - width / 2
        anchors.verticalCenter: parent.verticalCenter
        width: 12
        height: 12
        radius: 6
        color: slider.color
    }
    MouseArea {
        anchors.fill: parent
        preventStealing: true
        cursorShape: Qt.PointingHandCursor
        onPressed: mouse => slider.seekTo(mouse.x)
        onPositionChanged: mouse => slider.seekTo(mouse.x)
    }
}
