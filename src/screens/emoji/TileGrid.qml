import QtQuick
import Kolta.Ui

// Square tiles in rows, above the panel's switch at the lower edge. The arrow keys step from tile to tile.
GridView {
    id: grid

    required property int columns
    property real gap: 0
    readonly property real side: Math.floor((width - leftMargin - rightMargin) / columns) - gap       // of a tile

    function step(move) {
        KeyboardFocus.setShown(true)
        move.call(grid)
        if (currentItem !== null)
            currentItem.forceActiveFocus()
    }

    cellWidth: side + gap
    cellHeight: side + gap
    bottomMargin: 56
    clip: true
    boundsBehavior: Flickable.StopAtBounds
    keyNavigationEnabled: false
    Accessible.role: Accessible.List
    Keys.onLeftPressed: step(moveCurrentIndexLeft)
    Keys.onRightPressed: step(moveCurrentIndexRight)
    Keys.onUpPressed: step(moveCurrentIndexUp)
    Keys.onDownPressed: step(moveCurrentIndexDown)
    onModelChanged: positionViewAtBeginning()

    ScrollBar {
        target: grid
    }
}
