import QtQuick
import Kolta.Screens

// One bar an item: full for those that are over, filling for the one that is shown.
Row {
    id: bars

    required property StoryPlayback playback
    property real share: 0                  // of the one that is shown

    function follow() {
        const countdown = playback.countdown
        filling.stop()
        share = countdown.share()
        filling.duration = countdown.remainingMs()
        filling.running = countdown.isRunning()
    }

    objectName: "storyProgress"
    spacing: Math.min(4, width / playback.count / 2)

    Connections {
        target: bars.playback.countdown
        function onChanged() { bars.follow() }
    }
    NumberAnimation {
        id: filling
        target: bars
        property: "share"
        to: 1
    }
    Repeater {
        model: bars.playback.count

        Rectangle {
            required property int index
            readonly property real fill: index === bars.playback.index ? bars.share : index < bars.playback.index ? 1 : 0

            width: (bars.width + bars.spacing) / bars.playback.count - bars.spacing
            height: 3
            radius: 1.5
            color: Qt.alpha("white", 0.28)

            Rectangle {
                width: parent.fill * parent.width
                height: parent.height
                radius: parent.radius
                color: "white"
            }
        }
    }
}
