import QtQuick
import Kolta.Ui

// Shrinks what it holds a little while it is pressed.
Pressable {
    hasVeil: false
    scale: isPressed ? 0.96 : 1
    Behavior on scale { NumberAnimation { duration: Motion.ms(90); easing.type: Easing.OutQuad } }
}
