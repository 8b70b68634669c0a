import QtQuick
import Kolta.Screens

// What the pointer does on a story: a tap goes back or on, holding waits, a pull downwards closes, two fingers enlarge.
MouseArea {
    id: zones

    required property StoryViewing viewing
    readonly property real zoom: pinch.active ? Math.max(1, Math.min(pinch.activeScale, 4)) : 1
    property point zoomOrigin
    readonly property point pan: zoom > 1 ? Qt.point(pinch.centroid.position.x - zoomOrigin.x, pinch.centroid.position.y - zoomOrigin.y)
                                          : Qt.point(0, 0)
    signal swipedDown()

    property point grip
    property bool isDragged: false
    property bool isHeld: false

    objectName: "storyTapZones"
    onPressed: mouse => {
        grip = Qt.point(mouse.x, mouse.y)
        isDragged = false
    }
    onPositionChanged: mouse => isDragged = isDragged || Math.hypot(mouse.x - grip.x, mouse.y - grip.y) > 18
    onReleased: mouse => {
        if (isHeld)
            isHeld = false
        else if (mouse.y - grip.y > 80)
            swipedDown()
        else if (!isDragged)
            grip.x < 0.4 * width ? viewing.goPrev() : viewing.goNext()
    }
    onCanceled: isHeld = false
    onIsHeldChanged: viewing.playback.setHeld(StoryPlayback.Press, isHeld)

    Timer {
        running: zones.pressed && !zones.isDragged
        interval: 500
        onTriggered: zones.isHeld = true
    }
    PinchHandler {
        id: pinch
        target: null
        onActiveChanged: {
            zones.zoomOrigin = centroid.position
            zones.viewing.playback.setHeld(StoryPlayback.Pinch, active)
        }
    }
}
