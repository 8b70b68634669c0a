import QtQuick
import Kolta.Ui

// The program's one sign of waiting: without a progress a stroke runs round, with one it grows from the top.
Item {
    id: loader

    property var progress: null             // 0 to 1, or null when it is not known
    property bool movesWithoutFocus: false  // the user may have to answer in another window first
    property bool isResting: false          // it stands still, as what it waits for may never come
    property real size: 24
    property real strokeWidth: 3
    property alias colors: painter.colors
    property alias trackColor: painter.trackColor
    property alias text: label.text
    default property alias content: middle.data

    implicitWidth: size
    implicitHeight: size

    HexProgressPainter {
        id: painter

        readonly property bool spins: loader.progress === null
        property real phase: 0

        anchors.centerIn: parent
        width: loader.size
        height: loader.size
        from: spins ? phase : 0
        to: spins ? phase + 0.3 : Math.max(0, Math.min(loader.progress, 1))
        strokeWidth: loader.strokeWidth
        colors: [Theme.loaderStartColor, Theme.loaderEndColor]
        trackColor: Qt.alpha(Theme.textSecondaryColor, 0.18)

        NumberAnimation on phase {
            // Nobody looks at a window in the tray, or behind others.
            running: painter.spins && !loader.isResting && painter.visible
                     && (Attendance.isInView || loader.movesWithoutFocus)
                     && painter.Window.visibility !== Window.Hidden && painter.Window.visibility !== Window.Minimized
            from: 0
            to: 1
            duration: 1400
            loops: Animation.Infinite
        }
    }
    Item {
        id: middle
        anchors.fill: painter
        Label {
            id: label
            anchors.centerIn: parent
            font { pixelSize: 0.22 * loader.size; weight: 600 }
        }
    }
}
