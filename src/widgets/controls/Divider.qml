import QtQuick
import Kolta.Ui

// A line half a pixel strong: whole pixels of the screen, fainter where they are coarse.
Rectangle {
    readonly property real density: Screen.devicePixelRatio
    readonly property real thickness: Math.max(1, Math.floor(density / 2)) / density

    implicitHeight: thickness
    color: Theme.dividerColor
    opacity: Math.min(1, density / 2)
}
