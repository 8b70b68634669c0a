import QtQuick
import Kolta.Ui

// Rows of one height in a GameSheet: as high as they are, and scrolling where there is less room.
RowList {
    id: list

    property real rowHeight: 52
    property real maximumHeight
    readonly property Item focused: Window.activeFocusItem

    width: parent.width
    height: Math.min(count * rowHeight, Math.max(rowHeight, maximumHeight))
    interactive: count * rowHeight > height
    currentIndex: -1
    keyNavigationEnabled: false
    onFocusedChanged: {                     // the row that Tab has reached is to be seen
        let row = focused
        while (row !== null && row.parent !== contentItem)
            row = row.parent
        if (row === null)
            return
        const index = indexAt(0, row.y + 1)
        if (index < 0)
            positionViewAtBeginning()
        else
            positionViewAtIndex(index, ListView.Contain)
    }
}
