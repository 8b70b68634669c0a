import QtQuick
import Kolta.Ui

// How far a sound has come. A drag goes to another place when the pointer lets go; without a thumb, a press does at once.
Item {
    id: bar

    property real fraction: 0
    property color color
    property bool hasThumb: false
    property bool isLoading: false
    property real dragged: -1               // while the pointer leads it
    readonly property real shown: dragged >= 0 ? dragged : Math.max(0, Math.min(fraction, 1))
    signal sought(real fraction)

    implicitHeight: 15
    activeFocusOnTab: hasThumb && enabled
    Accessible.role: Accessible.Slider
    Accessible.name: Texts.soundPosition
    Keys.onLeftPressed: sought(Math.max(0, shown - 0.05))
    Keys.onRightPressed: sought(Math.min(shown + 0.05, 1))

    Rectangle {
        anchors { left: parent.left; right: parent.right; verticalCenter: parent.verticalCenter }
        height: 3
        radius: 2
        color: Qt.alpha(bar.color, bar.hasThumb ? 0.1 : 0.12)
    }
    Rectangle {
        anchors.verticalCenter: parent.verticalCenter
        visible: !bar.isLoading
        width: bar.shown * bar.width
        height: 3
        radius: 2
        color: bar.color
    }
    Loader {
        anchors { left: parent.left; right: parent.right; verticalCenter: parent.verticalCenter }
        height: 3
        active: bar.isLoading
        sourceComponent: Item {
            clip: true
            Rectangle {
                id: runner
                width: 0.4 * parent.width
                height: 3
                radius: 2
                color: bar.color
                NumberAnimation on x {
                    from: -runner.width
                    to: bar.width
                    duration: 1200
                    loops: Animation.Infinite
                }
            }
        }
    }
    Rectangle {
        x: bar.shown * bar.width - 6
        anchors.verticalCenter: parent.verticalCenter
        visible: bar.hasThumb
        width: 12
        height: 12
        radius: 6
        color: Theme.soundButtonColor
    }
    MouseArea {
        function place(x) { return Math.max(0, Math.min(x / width, 1)) }
        anchors.fill: parent
        preventStealing: true
        cursorShape: enabled ? Qt.PointingHandCursor : Qt.ArrowCursor
        onPressed: mouse => {
            if (bar.hasThumb)
                bar.dragged = place(mouse.x)
            else
                bar.sought(place(mouse.x))
        }
        onPositionChanged: mouse => bar.dragged = place(mouse.x)
        onReleased: {
            if (bar.dragged >= 0)
                bar.sought(bar.dragged)
            bar.dragged = -1
        }
        onCanceled: bar.dragged = -1
    }
    FocusRing { radius: 4 }
}
