import QtQuick
import Kolta.Ui

// The vertical bar of a Flickable or a list: place it inside, over its right edge. Seen while something moves.
Item {
    id: bar

    required property Flickable target
    readonly property var area: target.visibleArea
    readonly property bool isNeeded: area.heightRatio < 1
    readonly property real length: Math.max(32, area.heightRatio * height)
    readonly property real way: height - length
    readonly property bool isInUse: target.moving || grip.containsMouse || grip.pressed || lastMove.running

    parent: target
    anchors { top: parent.top; bottom: parent.bottom; right: parent.right }
    width: 10
    z: 1
    visible: isNeeded

    Timer {
        id: lastMove
        interval: 800
    }
    Connections {
        target: bar.target
        function onContentYChanged() { lastMove.restart() }
    }
    Rectangle {
        x: 3
        y: bar.way * bar.area.yPosition / Math.max(1 - bar.area.heightRatio, 0.0001)
        width: grip.containsMouse || grip.pressed ? 6 : 4
        height: bar.length
        radius: width / 2
        color: Theme.textSecondaryColor
        opacity: bar.isInUse ? 0.6 : 0
        Behavior on opacity { NumberAnimation { duration: Motion.ms(150) } }
    }
    MouseArea {
        id: grip

        property real grabbedAt                 // within the handle

        readonly property real handleY: bar.way * bar.area.yPosition / Math.max(1 - bar.area.heightRatio, 0.0001)

        function scrollTo(handleY) {
            const share = Math.max(0, Math.min(handleY / Math.max(bar.way, 1), 1))
            const top = bar.target.originY - bar.target.topMargin
            bar.target.contentY = top + share * (bar.target.contentHeight + bar.target.topMargin
                                                 + bar.target.bottomMargin - bar.target.height)
        }

        anchors.fill: parent
        hoverEnabled: true
        preventStealing: true
        onPressed: mouse => {
            const inHandle = mouse.y >= handleY && mouse.y <= handleY + bar.length
            grabbedAt = inHandle ? mouse.y - handleY : bar.length / 2
            scrollTo(mouse.y - grabbedAt)
        }
        onPositionChanged: mouse => { if (pressed) scrollTo(mouse.y - grabbedAt) }
    }
}
