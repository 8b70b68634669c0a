import QtQuick
import Kolta.Ui

// Things to choose from, side by side. Where they don't all have room, the wheel and the keyboard bring the others.
Flickable {
    id: strip

    default property alias content: row.data
    property alias spacing: row.spacing

    function stops() {
        const stops = []
        for (let i = 0; i < row.children.length; ++i) {
            if (row.children[i].visible && row.children[i].enabled && row.children[i].clicked !== undefined)
                stops.push(row.children[i])
        }
        return stops
    }
    function step(by) {
        const items = stops()
        const next = items[items.findIndex(item => item.activeFocus) + by]
        if (next !== undefined)
            next.forceActiveFocus(Qt.TabFocusReason)
    }
    function reveal(item) {
        const place = row.x + item.x
        scrollTo(Math.max(place + item.width + 24 - width, Math.min(contentX, place - 24)))
    }
    function scrollTo(x) {
        contentX = Math.max(0, Math.min(x, contentWidth - width))
    }

    readonly property Item focused: Window.activeFocusItem
    onFocusedChanged: if (focused !== null && focused.parent === row) reveal(focused)

    implicitHeight: row.height
    contentWidth: Math.max(width, row.width + 16)
    interactive: contentWidth > width
    boundsBehavior: Flickable.StopAtBounds
    flickableDirection: Flickable.HorizontalFlick
    clip: interactive

    Row {
        id: row
        x: (strip.contentWidth - width) / 2
        Keys.onLeftPressed: strip.step(-1)
        Keys.onRightPressed: strip.step(1)
    }
    WheelHandler {
        enabled: strip.interactive
        orientation: Qt.Vertical
        onWheel: event => strip.scrollTo(strip.contentX - event.angleDelta.y)
    }
}
