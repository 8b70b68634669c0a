import QtQuick

// Lets the wheel move a text within its Flickable by three lines a notch. By itself the Flickable takes quick notches
// for a throw, and flies past what is read.
WheelHandler {
    required property Flickable view
    required property real lineHeight

    onWheel: event => {
        const lowest = Math.max(0, view.contentHeight - view.height)
        view.contentY = Math.max(0, Math.min(view.contentY - event.angleDelta.y / 40 * lineHeight, lowest))
    }
}
