import QtQuick
import Kolta.Ui
import Kolta.Screens

// The small game controller. It glows while a game runs, in the colour of whose move it is.
Item {
    id: glyph

    property int joyState: JoyState.Idle
    property real size: 15
    property color idleColor
    readonly property color color: [idleColor, GameColors.amber, GameColors.green, GameColors.red][joyState]

    implicitWidth: size
    implicitHeight: size

    Loader {
        anchors.centerIn: parent
        active: glyph.joyState !== JoyState.Idle
        sourceComponent: JoyGlow {
            size: glyph.size
            color: glyph.color
        }
    }
    Icon {
        name: "sports_esports"
        size: glyph.size
        color: glyph.color
    }
}
