import QtQuick
import Kolta.Ui

// An emoji on its way in an arc. It goes when it has arrived.
AppleEmoji {
    id: flying

    required property point from            // of its middle
    required property point to

    property real time: 0                   // 0 to 1, as are the next two
    property real way: 0
    property real shrunk: 0                 // and a little beyond

    objectName: "flyingEmoji"
    width: 32
    height: 32
    x: from.x + (to.x - from.x) * way - width / 2
    y: from.y + (to.y - from.y) * way - 56 * Math.sin(Math.PI * time) - height / 2
    scale: 1 - shrunk * 8 / 32
    opacity: time > 0.92 ? Math.max(0, 1 - (time - 0.92) / 0.08) : 1

    ParallelAnimation {
        running: true
        onFinished: flying.destroy()
        NumberAnimation { target: flying; property: "time"; to: 1; duration: ReactionFlight.duration }
        NumberAnimation { target: flying; property: "way"; to: 1; duration: ReactionFlight.duration; easing.type: Easing.InOutCubic }
        NumberAnimation { target: flying; property: "shrunk"; to: 1; duration: ReactionFlight.duration; easing.type: Easing.OutBack }
    }
}
