import QtQuick
import Kolta.Ui

// Custom emoji in square cells of at most 56 pixels. Those out of sight are not there.
GridView {
    id: grid

    readonly property int columns: Math.max(1, Math.ceil(width / 56))

    cellWidth: width / columns
    cellHeight: cellWidth
    boundsBehavior: Flickable.StopAtBounds
    keyNavigationEnabled: true
    highlightFollowsCurrentItem: false
    activeFocusOnTab: true
    clip: true

    ScrollBar {
        target: grid
    }
}
