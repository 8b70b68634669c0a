import QtQuick
import Kolta.Ui

// A row of tabs that scrolls sideways, also by an ordinary wheel.
Flickable {
    id: strip

    default property alias tabs: row.data
    property alias spacing: row.spacing
    property alias inset: row.x

    contentWidth: row.width + 2 * row.x
    contentHeight: height
    boundsBehavior: Flickable.StopAtBounds
    clip: true

    WheelHandler {
        onWheel: event => {
            const distance = -(event.angleDelta.y || event.angleDelta.x) / 2
            strip.contentX = Math.max(0, Math.min(strip.contentX + distance, strip.contentWidth - strip.width))
        }
    }
    Row {
        id: row
        height: strip.height
        Keys.onLeftPressed: KeyboardFocus.step(false)
        Keys.onRightPressed: KeyboardFocus.step(true)
    }
}
