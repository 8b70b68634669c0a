import QtQuick
import Kolta.Ui

// All effects of a text, as they look.
Grid {
    id: grid

    readonly property real tileWidth: (width - 2 * padding - 3 * spacing) / 4
    signal chosen(string effect)

    columns: 4
    spacing: 6
    padding: 6
    Keys.onLeftPressed: KeyboardFocus.step(false)
    Keys.onRightPressed: KeyboardFocus.step(true)

    Repeater {
        model: TextEffects.names

        Pressable {
            id: tile
            objectName: modelData + "Effect"
            width: grid.tileWidth
            height: width / 2.4
            radius: 10
            Accessible.role: Accessible.Button
            Accessible.name: modelData
            onClicked: grid.chosen(modelData)

            Rectangle {
                z: -1
                anchors.fill: parent
                radius: tile.radius
                color: Theme.hoverColor
            }
            AnimatedEffectText {
                anchors.centerIn: parent
                text: Texts.effectSample
                font { pixelSize: 12; letterSpacing: 0.5 }
                effect: modelData
                // In lite mode the one that is looked at: else the tiles would all look alike
                isPlaying: tile.visible && Attendance.isHere && (tile.isHovered || tile.activeFocus || !Theme.lite)
            }
        }
    }
}
