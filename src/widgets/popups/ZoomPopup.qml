import QtQuick
import Kolta.Ui

// Grows out of the place that was pressed last, and goes back there. Its children lay themselves out in the whole window.
Popup {
    id: zoom

    property point origin: Qt.point(0, 0)   // -1 to 1 in both directions
    property real smallest: 0.3             // of its size
    default property alias content: whole.data

    style: Motion.zoomStyle
    dimColor: Qt.alpha("black", 0.54)
    closesOnPressOutside: false
    onOpened: origin = LastTap.alignmentIn(Qt.size(width, height))

    FocusScope {
        id: whole

        readonly property real growth: zoom.isOpen ? 1 - Math.pow(1 - zoom.shown, 5) : Math.pow(zoom.shown, 5)
        readonly property real size: zoom.smallest + (1 - zoom.smallest) * growth

        anchors.fill: parent
        focus: true
        opacity: Math.min(1, zoom.shown / 0.4)
        transform: Scale {
            origin.x: (1 + zoom.origin.x) / 2 * whole.width
            origin.y: (1 + zoom.origin.y) / 2 * whole.height
            xScale: whole.size
            yScale: whole.size
        }
    }
}
