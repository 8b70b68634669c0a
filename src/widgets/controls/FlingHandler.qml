import QtQuick

// A drag that knows how fast it goes when it is let go. Who has paused before that throws nothing.
DragHandler {
    id: drag

    property vector2d speed                 // pixels a second
    readonly property Timer pause: Timer {
        interval: 80
        onTriggered: drag.speed = Qt.vector2d(0, 0)
    }

    target: null
    onActiveTranslationChanged: {
        if (!active)
            return
        speed = centroid.velocity
        pause.restart()
    }
}
