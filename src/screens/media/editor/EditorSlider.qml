import QtQuick
import Kolta.Ui
import Kolta.Screens

// An amount that is seen at once, and settled when it is let go. The arrow keys and the wheel change it, too.
Item {
    id: slider

    property string text
    property real from: 0
    property real to: 1
    property real value: 0
    property real origin: from                  // where the bright part of the track begins
    property string valueText: Math.round(value * 100)
    readonly property real range: to - from
    signal moved(real value)
    signal settled()

    function shareOf(value) { return (value - from) / range }
    function moveTo(value) {
        const next = Math.max(from, Math.min(value, to))
        moved(Math.abs(next - origin) < range / 60 ? origin : next)
    }
    function step(by) {
        moved(Math.max(from, Math.min(value + by * range / 40, to)))
        settled()
    }

    implicitWidth: 260
    implicitHeight: 44
    activeFocusOnTab: true
    Accessible.role: Accessible.Slider
    Accessible.name: text
    Keys.onLeftPressed: step(-1)
    Keys.onRightPressed: step(1)

    Label {
        anchors { left: parent.left; right: amount.left; rightMargin: 8 }
        text: slider.text
        color: Qt.alpha(EditorTheme.content, 0.7)
        font.pixelSize: 12
    }
    Label {
        id: amount
        anchors.right: parent.right
        text: slider.valueText
        color: EditorTheme.content
        font.pixelSize: 12
    }
    Item {
        id: track
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; leftMargin: 8; rightMargin: 8 }
        height: 24

        readonly property real start: slider.shareOf(slider.origin) * width
        readonly property real end: slider.shareOf(slider.value) * width

        Rectangle {
            anchors.verticalCenter: parent.verticalCenter
            width: parent.width
            height: 4
            radius: 2
            color: EditorTheme.track
        }
        Rectangle {
            anchors.verticalCenter: parent.verticalCenter
            x: Math.min(track.start, track.end)
            width: Math.abs(track.end - track.start)
            height: 4
            radius: 2
            color: EditorTheme.primary
        }
        Rectangle {
            anchors.verticalCenter: parent.verticalCenter
            x: track.end - width / 2
            width: 32
            height: 32
            radius: 16
            color: EditorTheme.veil
            visible: area.pressed
        }
        Rectangle {
            id: thumb
            anchors.verticalCenter: parent.verticalCenter
            x: track.end - width / 2
            width: 16
            height: 16
            radius: 8
            color: "white"

            Rectangle {
                anchors { fill: parent; margins: -4 }
                visible: slider.activeFocus && KeyboardFocus.isShown
                radius: 12
                color: "transparent"
                border { width: 2; color: EditorTheme.primary }
            }
        }
    }
    MouseArea {
        id: area

        function follow(x) { slider.moveTo(slider.from + (x - track.x) / track.width * slider.range) }

        anchors.fill: parent
        preventStealing: true
        onPressed: mouse => follow(mouse.x)
        onPositionChanged: mouse => follow(mouse.x)
        onReleased: slider.settled()
        onCanceled: slider.settled()
        onWheel: wheel => slider.step(wheel.angleDelta.y / 120)
    }
}
