import QtQuick
import Kolta.Ui

// Opens all emoji, beside the few to react with.
Pressable {
    id: button

    property real size: 28
    readonly property bool isLit: isHovered || activeFocus && KeyboardFocus.isShown

    width: size + 2
    height: 32
    hasVeil: false
    hasFocusRing: false
    Accessible.role: Accessible.Button
    Accessible.name: Texts.moreEmoji

    Rectangle {
        anchors.centerIn: parent
        width: button.size
        height: button.size
        radius: button.size / 2
        color: Qt.alpha(Theme.textSecondaryColor, button.isLit ? 0.35 : 0.2)
        Behavior on color { ColorAnimation { duration: Motion.ms(100) } }
    }
    Icon {
        anchors.centerIn: parent
        name: "add"
        size: 18
        color: button.isLit ? Theme.foregroundColor : Theme.textSecondaryColor
    }
}
