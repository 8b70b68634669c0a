import QtQuick
import Kolta.Ui

// How far something has come, as a bar. Where that isn't known, a piece of it runs along.
Item {
    id: line

    property var progress: null             // 0 to 1, or null
    readonly property bool runs: progress === null

    implicitHeight: 4
    clip: runs

    Rectangle {
        anchors.fill: parent
        radius: height / 2
        color: Qt.alpha(Theme.accentColor, 0.2)
    }
    Rectangle {
        x: line.runs ? (1.4 * run.place - 0.4) * line.width : 0
        width: line.width * (line.runs ? 0.4 : Math.max(0, Math.min(line.progress, 1)))
        height: parent.height
        radius: height / 2
        color: Theme.accentColor
        Behavior on width { enabled: !line.runs; NumberAnimation { duration: Motion.ms(200) } }
    }
    NumberAnimation {
        id: run

        property real place: 0.3

        target: run
        property: "place"
        running: line.runs && line.visible
        from: 0
        to: 1
        duration: 1400
        loops: Animation.Infinite
    }
}
