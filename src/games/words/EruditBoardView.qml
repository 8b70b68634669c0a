import QtQuick
import Kolta.Ui

// The board with what lies loose on it. The arrow keys move a frame over its cells, and Enter is a click there.
EruditZoomView {
    id: view

    required property EruditGame game
    required property EruditCarriedTile carrier
    readonly property var layout: game.rack.layout
    property int cursorRow: Math.floor(layout.count / 2)
    property int cursorColumn: Math.floor(layout.count / 2)
    signal laidByKey()

    function moveCursor(down, right) {
        cursorRow = Math.max(0, Math.min(layout.count - 1, cursorRow + down))
        cursorColumn = Math.max(0, Math.min(layout.count - 1, cursorColumn + right))
        KeyboardFocus.setShown(true)
        reveal(cursor)
    }
    function tapAtCursor(event) {
        if (event.isAutoRepeat)             // the key that has picked the letter is still held
            return
        const hadSelection = game.rack.hasSelection
        game.rack.tapCell(cursorRow, cursorColumn)
        if (hadSelection && !game.rack.hasSelection)
            laidByKey()
    }

    objectName: "eruditBoard"
    activeFocusOnTab: true
    Accessible.role: Accessible.Table
    Accessible.name: Texts.eruditBoard
    Keys.onLeftPressed: moveCursor(0, -1)
    Keys.onRightPressed: moveCursor(0, 1)
    Keys.onUpPressed: moveCursor(-1, 0)
    Keys.onDownPressed: moveCursor(1, 0)
    Keys.onReturnPressed: event => tapAtCursor(event)
    Keys.onEnterPressed: event => tapAtCursor(event)
    Keys.onSpacePressed: event => tapAtCursor(event)

    Binding {
        target: view.game.rack
        property: "boardArea"
        value: Qt.size(view.width, view.height)
    }
    Rectangle {                             // the header seems to go on down to the board
        width: parent.width
        height: Math.max(0, view.layout.origin.y - 3)
        color: EruditColors.header

        RichText {
            objectName: "eruditTurnBanner"
            anchors.centerIn: parent
            maximumWidth: Math.max(1, parent.width - 32)
            maximumLineCount: 1
            visible: view.layout.origin.y >= 34
            text: view.game.table.scene.turnBanner
            color: Qt.alpha("white", 0.92)
            font { pixelSize: 16; weight: 700; letterSpacing: 0.2 }
        }
    }
    EruditPainter {
        objectName: "eruditPainter"
        x: view.layout.origin.x - margin
        y: view.layout.origin.y - margin
        scene: view.game.table.scene
        cell: view.layout.cell
        isDark: Theme.dark
        zoom: view.restingZoom
    }
    MouseArea {
        anchors.fill: parent
        onClicked: mouse => view.game.rack.tapBoard(Qt.point(mouse.x, mouse.y))
    }
    Repeater {
        model: view.game.rack.letters

        EruditLooseTile {
            readonly property rect place: view.layout.tileRect(record.row, record.column)

            objectName: "eruditLaid" + index
            x: place.x
            y: place.y
            visible: record.isLaid && !record.isFlying
            carrier: view.carrier
            canDrag: view.game.rack.canDrag
            tile { size: place.width; square: true; borderColor: EruditColors.good }
            onClicked: view.game.rack.tapCell(record.row, record.column)
        }
    }
    Item {
        Repeater {
            model: view.game.table.celebrating

            EruditCelebratingTile {
                required property int index
                required property var modelData
                readonly property rect place: view.layout.tileRect(modelData.row, modelData.column)

                objectName: "eruditCelebrating" + index
                x: place.x
                y: place.y
                size: place.width
                letter: modelData.letter
                value: modelData.value
                order: index
            }
        }
    }
    EruditBoardMarks {
        x: view.layout.origin.x
        y: view.layout.origin.y
        cell: view.layout.cell
        marks: view.game.rack.marks
        badge: view.game.rack.badge
    }
    Item {
        id: cursor

        readonly property rect place: view.layout.tileRect(view.cursorRow, view.cursorColumn)

        x: place.x
        y: place.y
        width: place.width
        height: place.height

        FocusRing {
            visible: view.activeFocus && KeyboardFocus.isShown
            radius: 8
        }
    }
}
