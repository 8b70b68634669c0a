import QtQuick

// Lets the usual wheel move a strip sideways.
WheelHandler {
    required property Flickable strip

    onWheel: event => {
        const start = strip.originX - strip.leftMargin
        const end = Math.max(start, strip.originX + strip.contentWidth + strip.rightMargin - strip.width)
        strip.contentX = Math.max(start, Math.min(strip.contentX - (event.angleDelta.y || event.angleDelta.x) / 2, end))
    }
}
