import QtQuick
import Kolta.Ui

// The user's letters side by side. The arrow keys go along them, with Shift they move one; Enter is a click.
Item {
    id: row

    required property var rack
    required property EruditCarriedTile carrier
    property real tileSize: 58
    readonly property real pitch: tileSize + 4
    property int cursor: 0                  // a position
    property real wobbling: 0               // 0 to 1 after a shuffle
    signal pickedByKey()

    function positionAt(x) { return Math.floor(x / pitch) }
    function slotRect(position) { return Qt.rect(position * pitch + 2, 0, tileSize, height) }
    function moveCursor(by, isCarrying) {
        const index = rack.letterAt(cursor)
        cursor = Math.max(0, Math.min(letters.count - 1, cursor + by))
        KeyboardFocus.setShown(true)
        if (isCarrying && rack.canDrag)
            rack.reorder(index, cursor)
    }
    function tapAtCursor(event) {
        if (event.isAutoRepeat)
            return
        rack.tapLetter(rack.letterAt(cursor))
        if (rack.hasSelection)
            pickedByKey()
    }

    objectName: "eruditRack"
    width: letters.count * pitch
    height: 1.06 * tileSize
    activeFocusOnTab: true
    Keys.onLeftPressed: event => moveCursor(-1, event.modifiers & Qt.ShiftModifier)
    Keys.onRightPressed: event => moveCursor(1, event.modifiers & Qt.ShiftModifier)
    Keys.onReturnPressed: event => tapAtCursor(event)
    Keys.onEnterPressed: event => tapAtCursor(event)
    Keys.onSpacePressed: event => tapAtCursor(event)

    Connections {
        target: row.rack
        function onShuffled() { wobble.restart() }
    }
    NumberAnimation {
        id: wobble
        target: row
        property: "wobbling"
        from: 0
        to: 1
        duration: Motion.ms(430)
        easing: Motion.easeOut
    }
    Repeater {
        id: letters
        model: row.rack.letters
        onCountChanged: row.cursor = Math.max(0, Math.min(row.cursor, count - 1))

        Rectangle {
            id: slot

            required property int index
            required property var record
            property real place: record.position

            x: place * row.pitch + 2
            width: row.tileSize
            height: row.height
            radius: 6
            color: record.isLaid || letter.isCarried ? EruditColors.slot : "transparent"
            rotation: wobble.running ? Math.sin(2 * Math.PI * row.wobbling) * record.wobble * 180 / Math.PI : 0

            Behavior on place { NumberAnimation { duration: Motion.ms(380); easing.type: Easing.InOutBack } }

            EruditLooseTile {
                id: letter
                objectName: "eruditLetter" + index
                index: slot.index
                record: slot.record
                visible: !record.isLaid
                carrier: row.carrier
                canDrag: row.rack.canDrag
                pressMeaning: record.isSelected || record.isChosen
                tile {
                    size: row.tileSize
                    lifted: record.isSelected || record.isChosen
                    borderColor: record.isChosen ? EruditColors.bad : Qt.alpha(EruditColors.good, record.isSelected ? 1 : 0)
                }
                onClicked: row.rack.tapLetter(index)
            }
        }
    }
    Item {
        x: row.cursor * row.pitch + 2
        width: row.tileSize
        height: row.height

        FocusRing {
            visible: row.activeFocus && KeyboardFocus.isShown
            radius: 9
        }
    }
}
