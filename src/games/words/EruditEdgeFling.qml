import QtQuick

// Notices a fling that begins in it. Every press still reaches what lies below.
Item {
    id: edge

    property int direction: 1               // to the right; -1 to the left
    property bool isInOtherUse: false       // the same movement drags something
    signal flung()

    onIsInOtherUseChanged: if (isInOtherUse) finger.isTaken = true

    PointHandler {
        id: finger

        property bool isTaken: false
        property real way: 0
        property real speed: 0
        readonly property Timer pause: Timer {              // who has paused flings nothing
            interval: 80
            onTriggered: finger.speed = 0
        }

        acceptedButtons: Qt.LeftButton
        onPointChanged: {
            if (!active)
                return
            way = edge.direction * (point.position.x - point.pressPosition.x)
            speed = edge.direction * point.velocity.x
            pause.restart()
        }
        onActiveChanged: {
            if (!active && !isTaken && way > Qt.styleHints.startDragDistance && speed > 250)
                edge.flung()
            isTaken = false
            way = speed = 0
        }
    }
}
