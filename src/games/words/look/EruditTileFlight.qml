import QtQuick
import Kolta.Ui

// A tile on its way from one place to another, in an arc.
EruditTileView {
    id: flight

    property rect from
    property rect to
    property int delay: 0
    property real progress: 0
    signal ended()

    function between(start, end) { return start + (end - start) * progress }

    x: between(from.x, to.x)
    y: between(from.y, to.y) - 36 * Math.sin(Math.PI * progress)
    size: to.width
    scale: to.width > 0 ? between(from.width, to.width) / to.width : 1
    transformOrigin: Item.TopLeft
    elevated: true
    square: true

    SequentialAnimation {
        running: true
        PauseAnimation { duration: Motion.ms(flight.delay) }
        NumberAnimation { target: flight; property: "progress"; to: 1; duration: Motion.ms(560); easing.type: Easing.InOutCubic }
        ScriptAction { script: flight.ended() }
    }
}
