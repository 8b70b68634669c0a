import QtQuick
import Kolta.Ui
import Kolta.Screens

// The line that says whether the other side is there. A new one rises into the place of the old one.
Item {
    id: line

    required property headerLook look
    property real textScale: 1
    property PresenceWords front: first
    readonly property alias isChanging: change.running

    function isShown(words) {
        return words.text === look.presence && words.isLively === look.isLively && words.isSmart === look.isSmart
    }
    function show() {
        if (isShown(front))
            return
        const old = front
        front = old === first ? second : first
        front.text = look.presence
        front.isLively = look.isLively
        front.isSmart = look.isSmart
        if (old.text !== "" && front.text !== "")
            change.restart()
        else
            change.complete()
    }

    implicitWidth: front.implicitWidth
    implicitHeight: front.text === "" ? 0 : front.implicitHeight
    onLookChanged: show()
    Component.onCompleted: show()

    component PresenceWords: Label {
        property bool isLively: false
        property bool isSmart: false
        property real presence: line.front === this ? line.arrival : 1 - line.departure

        width: line.width
        color: isSmart ? Theme.smartColor : isLively ? Theme.accentTextColor : Theme.textSecondaryColor
        font.pixelSize: 13 * line.textScale
        horizontalAlignment: Text.AlignHCenter
        opacity: presence
        y: line.front === this ? 0.22 * height * (1 - presence) : 0
    }
    property real arrival: 1
    property real departure: 1

    PresenceWords { id: first }
    PresenceWords { id: second }

    ParallelAnimation {
        id: change
        NumberAnimation {
            target: line; property: "arrival"; from: 0; to: 1
            duration: Motion.ms(220); easing.type: Easing.OutCubic
        }
        NumberAnimation {
            target: line; property: "departure"; from: 0; to: 1
            duration: Motion.ms(220); easing.type: Easing.InCubic
        }
    }
}
