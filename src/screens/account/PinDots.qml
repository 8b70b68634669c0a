import QtQuick
import Kolta.Ui
import Kolta.Screens

// How many digits of a PIN are entered. It shakes when they were wrong.
Row {
    id: dots

    required property PinEntry entry
    property int fillTime: 150

    spacing: 20
    transform: Translate { id: shift }

    SequentialAnimation {
        id: shaking
        loops: 2
        NumberAnimation { target: shift; property: "x"; to: 8; duration: Motion.ms(40) }
        NumberAnimation { target: shift; property: "x"; to: -8; duration: Motion.ms(80) }
        NumberAnimation { target: shift; property: "x"; to: 0; duration: Motion.ms(40) }
    }
    Connections {
        target: dots.entry
        function onRefused() { shaking.restart() }
    }
    Repeater {
        model: 4
        Rectangle {
            required property int index
            readonly property bool isFilled: index < dots.entry.enteredDigits

            width: 14
            height: 14
            radius: 7
            scale: isFilled ? 1.2 : 1
            color: isFilled ? Theme.accentColor : "transparent"
            border { width: isFilled ? 0 : 1.5; color: Theme.textSecondaryColor }
            Behavior on scale { NumberAnimation { duration: Motion.ms(dots.fillTime); easing.type: Easing.OutQuint } }
        }
    }
}
