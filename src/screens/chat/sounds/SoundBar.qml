import QtQuick
import Kolta.Ui

// How far a sound has come. It goes to another place when the pointer lets go.
Item {
    id: bar

    property real fraction: 0
    property color color
    property bool hasThumb: false
    property real dragged: -1               // while the pointer leads it
    readonly property real shown: dragged >= 0 ? dragged : Math.max(0, Math.min(fraction, 1))
    signal sought(real fraction)

    implicitHeight: 15

    Rectangle {
        anchors { left: parent.left; right: parent.right; verticalCenter: parent.verticalCenter }
        height: 3
        radius: 2
        color: Qt.alpha(bar.color, 0.12)
    }
    Rectangle {
        anchors.verticalCenter: parent.verticalCenter
        width: bar.shown * bar.width
        height: 3
        radius: 2
        color: bar.color
    }
    Rectangle {
        x: bar.shown * bar.width - 6
        anchors.verticalCenter: parent.verticalCenter
        visible: bar.hasThumb
        width: 12
        height: 12
        radius: 6
        color: Theme.dark ? "white" : "#3a3a3c"
    }
    MouseArea {
        function place(x) { return Math.max(0, Math.min(x / width, 1)) }
        anchors.fill: parent
        preventStealing: true
        cursorShape: enabled ? Qt.PointingHandCursor : Qt.ArrowCursor
        onPressed: mouse => bar.dragged = place(mouse.x)
        onPositionChanged: mouse => bar.dragged = place(mouse.x)
        onReleased: {
            bar.sought(bar.dragged)
            bar.dragged = -1
        }
        onCanceled: bar.dragged = -1
    }
}
