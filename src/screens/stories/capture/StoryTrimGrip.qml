import QtQuick
import Kolta.Ui
import Kolta.Screens

// An end of a film's chosen part, or all of it, inside a StoryTrimSlider. The arrows move it by a second, with Shift by a tenth.
MouseArea {
    id: handle

    required property int grip
    readonly property StoryTrimmer trimmer: parent.trimmer
    readonly property int time: grip === StoryTrimmer.End ? trimmer.end : trimmer.start
    readonly property bool isEnd: grip !== StoryTrimmer.Whole
    property real pressedAt
    property int timeBefore

    function step(event, direction) {
        trimmer.drag(grip, time + direction * (event.modifiers & Qt.ShiftModifier ? 100 : 1000))
        trimmer.letGo()
    }

    width: 14
    height: 40
    activeFocusOnTab: true
    preventStealing: true
    cursorShape: isEnd ? Qt.SizeHorCursor : pressed ? Qt.ClosedHandCursor : Qt.OpenHandCursor
    Accessible.role: Accessible.Slider
    Keys.onLeftPressed: event => step(event, -1)
    Keys.onRightPressed: event => step(event, 1)
    onPressed: event => {
        pressedAt = x + event.x
        timeBefore = time
    }
    onPositionChanged: event => trimmer.drag(grip, timeBefore + Math.round((x + event.x - pressedAt) / parent.pixelsPerMs))
    onReleased: trimmer.letGo()
    onCanceled: trimmer.letGo()

    Rectangle {
        anchors.fill: parent
        visible: !handle.isEnd
        color: "transparent"
        border { width: 2; color: "white" }
    }
    RoundedBox {
        anchors.fill: parent
        visible: handle.isEnd
        rotation: handle.grip === StoryTrimmer.End ? 180 : 0
        topLeftRadius: 6
        bottomLeftRadius: 6
        color: "white"

        Rectangle {
            anchors.centerIn: parent
            width: 2
            height: 14
            radius: 1
            color: Theme.onAccentColor
        }
    }
    FocusRing {
        radius: 6 + reach
    }
}
