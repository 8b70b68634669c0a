import QtQuick
import Kolta.Ui

// A tile that has just been played: it swells, sways and glows, a little after the one before it.
EruditTileView {
    id: tile

    property int order: 0
    property real progress: 0
    readonly property real swell: Math.sin(Math.PI * progress)
    readonly property real glow: Math.max(0, swell)

    elevated: true
    square: true
    scale: 1 + 0.45 * swell
    rotation: 0.1 * Math.sin(2 * Math.PI * progress) * 180 / Math.PI

    RoundedBox {
        z: -1
        anchors { fill: parent; margins: -3 * tile.glow }
        radius: 0.18 * tile.size
        shadowColor: Qt.alpha("white", 0.75 * tile.glow)
        shadowBlur: 22 * tile.glow
    }
    SequentialAnimation {
        running: true
        PauseAnimation { duration: Motion.ms(110 * tile.order) }
        NumberAnimation { target: tile; property: "progress"; to: 1; duration: Motion.ms(900); easing.type: Easing.OutBack }
    }
}
