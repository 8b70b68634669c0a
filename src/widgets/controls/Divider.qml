import QtQuick
import Kolta.Ui

// A line half a pixel strong: on coarse screens a whole one, half as visible.
Rectangle {
    implicitHeight: 1 / Math.max(1, Math.floor(Screen.devicePixelRatio))
    color: Theme.dividerColor
    opacity: Screen.devicePixelRatio >= 2 ? 1 : 0.5
}
