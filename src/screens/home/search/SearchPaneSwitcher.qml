import QtQuick
import Kolta.Ui

// Two panes in one place: the one that comes rises a little, the other is gone at once.
Item {
    id: switcher

    property bool isFirst: true
    property alias first: firstPane.data
    property alias second: secondPane.data

    onIsFirstChanged: arriving.restart()

    component Pane: FocusScope {
        readonly property real arrival: visible ? switcher.arrival : 1
        width: switcher.width
        height: switcher.height
        y: 0.012 * height * (1 - arrival)
        opacity: arrival
    }
    property real arrival: 1

    Pane {
        id: firstPane
        visible: switcher.isFirst
    }
    Pane {
        id: secondPane
        visible: !switcher.isFirst
    }
    NumberAnimation {
        id: arriving
        target: switcher
        property: "arrival"
        from: 0
        to: 1
        duration: Motion.ms(220)
        easing.type: Easing.OutQuint
    }
}
