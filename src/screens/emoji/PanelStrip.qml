import QtQuick
import Kolta.Ui

// A row of tabs that scrolls sideways, also by an ordinary wheel.
Flickable {
    id: panelStrip

    default property alias tabs: row.data
    property alias spacing: row.spacing
    property alias inset: row.x
    readonly property Item focused: Window.activeFocusItem

    onFocusedChanged: {                     // the arrow keys lead on beyond the edge
        if (focused === null || focused.parent !== row)
            return
        const farEnd = focused.x + focused.width + 2 * row.x
        contentX = Math.max(farEnd - width, Math.min(contentX, focused.x))
    }
    contentWidth: row.width + 2 * row.x
    contentHeight: height
    boundsBehavior: Flickable.StopAtBounds
    clip: true

    SidewaysWheel { strip: panelStrip }
    Row {
        id: row
        height: panelStrip.height
        Keys.onLeftPressed: KeyboardFocus.step(false)
        Keys.onRightPressed: KeyboardFocus.step(true)
    }
}
