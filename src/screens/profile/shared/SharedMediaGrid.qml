import QtQuick
import Kolta.Ui
import Kolta.Screens

// A chat's pictures and films in three columns. Older ones are asked for before the end is reached.
GridView {
    id: grid

    required property SharedMedia media
    property real sideMargin: 0
    readonly property bool isSelecting: media.selectedCount > 0

    function step(move) {
        if (KeyboardFocus.isShown && currentItem?.activeFocus)
            move.call(grid)
        else
            currentIndex = Math.max(0, indexAt(1, contentY + cellHeight / 2))
        KeyboardFocus.setShown(true)
        currentItem?.forceActiveFocus()
    }
    function maybeLoadMore() {
        if (height > 0 && contentY >= originY + contentHeight + bottomMargin - height - 600)
            media.loadMore()
    }

    objectName: "sharedMediaGrid"
    model: media.rows
    cellWidth: Math.floor((width - 2 * sideMargin - 2) / 3)
    cellHeight: cellWidth
    leftMargin: Math.floor((width - 3 * cellWidth + 2) / 2)
    rightMargin: width - leftMargin - 3 * cellWidth
    topMargin: 2
    bottomMargin: isSelecting ? 86 : 0      // each cell has the gap below it
    clip: true
    reuseItems: true
    boundsBehavior: Flickable.StopAtBounds
    keyNavigationEnabled: false
    activeFocusOnTab: true
    Accessible.role: Accessible.List
    Keys.onLeftPressed: step(moveCurrentIndexLeft)
    Keys.onRightPressed: step(moveCurrentIndexRight)
    Keys.onUpPressed: step(moveCurrentIndexUp)
    Keys.onDownPressed: step(moveCurrentIndexDown)
    onLeftMarginChanged: contentX = -leftMargin
    onContentYChanged: maybeLoadMore()
    onContentHeightChanged: Qt.callLater(maybeLoadMore)

    delegate: SharedMediaCell {
        required property int index

        objectName: "sharedMedium" + index
        width: grid.cellWidth - 2
        height: width
        activeFocusOnTab: false             // the grid is one stop, with arrows inside
        tellsLength: true
        isSelecting: grid.isSelecting
        isSelected: grid.media.selectedCount > 0 && grid.media.isSelected(record.id)
        onClicked: isSelecting ? grid.media.toggle(record.id) : grid.media.open(record.id)
        onMarked: grid.media.toggle(record.id)
    }
    ScrollBar {
        target: grid
    }
}
