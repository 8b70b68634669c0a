import QtQuick
import Kolta.Ui

// An emoji to react with.
Pressable {
    id: button

    property alias emoji: picture.emoji

    width: 34
    height: 32
    radius: 6
    hasVeil: false
    Accessible.role: Accessible.Button
    Accessible.name: emoji

    Rectangle {
        x: 1
        width: 32
        height: 32
        radius: 6
        color: Qt.alpha(Theme.textSecondaryColor, button.isHovered || button.activeFocus && KeyboardFocus.isShown ? 0.15 : 0)
        Behavior on color { ColorAnimation { duration: Motion.ms(100) } }
    }
    AppleEmoji {
        id: picture
        anchors.centerIn: parent
        width: 24
        height: 24
    }
}
