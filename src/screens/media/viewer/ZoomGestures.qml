import QtQuick

// The wheel and two fingers, over what they make larger or smaller.
Item {
    id: gestures

    signal zoomed(real factor, point place)

    anchors.fill: parent

    WheelHandler {
        acceptedDevices: PointerDevice.Mouse | PointerDevice.TouchPad
        onWheel: event => gestures.zoomed(Math.pow(1.2, event.angleDelta.y / 120), point.position)
    }
    PinchHandler {
        property real before: 1

        target: null
        onActiveScaleChanged: {
            gestures.zoomed(activeScale / before, centroid.position)
            before = activeScale
        }
        onActiveChanged: before = 1
    }
}
