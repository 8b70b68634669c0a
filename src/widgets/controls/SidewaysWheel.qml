import QtQuick

// Lets the usual wheel move a strip sideways.
WheelHandler {
    required property Flickable strip

    onWheel: event => {
        const end = strip.originX + Math.max(0, strip.contentWidth - strip.width)
        strip.contentX = Math.max(strip.originX, Math.min(strip.contentX - (event.angleDelta.y || event.angleDelta.x) / 2, end))
    }
}
