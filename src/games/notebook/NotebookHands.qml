import QtQuick
import Kolta.Ui

// Pointer and keyboard on a NotebookBoard: clicks, drags and zoom; the arrows lead from cell to cell, Space and Enter
// click there, plus and minus zoom.
Item {
    id: hands

    required property Item board
    property bool takesDrags: true          // else they are left to what lies around it
    property bool showsCursor: false
    readonly property point cursor: Qt.point(board.cursorRect.x + board.cursorRect.width / 2,
                                             board.cursorRect.y + board.cursorRect.height / 2)
    signal dragStarted(point place)
    signal dragged(point place, point step)
    signal dragEnded()

    function step(columns, rows) {
        if (ring.visible)
            board.moveCursor(columns, rows)
        showsCursor = true
    }
    function tapAtCursor(event) {
        if (event.isAutoRepeat)             // held, it would choose the cell and give it up by turns
            return
        if (ring.visible)
            board.tap(cursor)
        showsCursor = true
    }

    anchors.fill: board
    clip: board.zoom > 1
    focus: true
    activeFocusOnTab: true
    onActiveFocusChanged: showsCursor = activeFocus && KeyboardFocus.isShown
    Keys.onLeftPressed: step(-1, 0)
    Keys.onRightPressed: step(1, 0)
    Keys.onUpPressed: step(0, -1)
    Keys.onDownPressed: step(0, 1)
    Keys.onSpacePressed: event => tapAtCursor(event)
    Keys.onReturnPressed: event => tapAtCursor(event)
    Keys.onEnterPressed: event => tapAtCursor(event)
    Keys.onPressed: event => {
        const way = { "+": 1, "=": 1, "-": -1 }[event.text]
        if (way === undefined)
            return
        event.accepted = true
        board.zoomBy(Math.pow(1.4, way), cursor)
    }

    MouseArea {
        property point last
        property bool isDrag: false

        function letGo() {
            if (isDrag)
                hands.dragEnded()
        }

        anchors.fill: parent
        preventStealing: hands.takesDrags
        onPressed: event => {
            hands.forceActiveFocus()
            hands.showsCursor = false
            last = Qt.point(event.x, event.y)
            isDrag = false
        }
        onPositionChanged: event => {
            if (!isDrag && Math.hypot(event.x - last.x, event.y - last.y) < Qt.styleHints.startDragDistance)
                return
            if (!isDrag)
                hands.dragStarted(last)
            isDrag = true
            hands.dragged(Qt.point(event.x, event.y), Qt.point(event.x - last.x, event.y - last.y))
            last = Qt.point(event.x, event.y)
        }
        onReleased: letGo()
        onCanceled: letGo()
        onClicked: event => { if (!isDrag) hands.board.tap(Qt.point(event.x, event.y)) }
        onDoubleClicked: {}                 // it chooses a cell, and doesn't give it up again
    }
    ZoomGestures {
        onZoomed: (factor, place) => hands.board.zoomBy(factor, place)
    }
    Rectangle {
        id: ring
        objectName: "boardCursor"
        x: hands.board.cursorRect.x - 1
        y: hands.board.cursorRect.y - 1
        width: hands.board.cursorRect.width + 2
        height: width
        visible: hands.showsCursor
        radius: 4
        color: "transparent"
        border { width: 2; color: Theme.accentColor }
    }
}
