import QtQuick
import Kolta.Ui

// Whether a message is marked, while messages are being marked.
Rectangle {
    id: circle

    property bool isShown: false
    property bool isSelected: false

    width: 24
    height: 24
    radius: 12
    visible: opacity > 0
    opacity: isShown ? 1 : 0
    scale: isShown ? 1 : 0.6
    color: isSelected ? Theme.accentColor : Qt.alpha(Theme.accentColor, 0)
    border { width: 1.6; color: isSelected ? Theme.accentColor : Qt.alpha(Theme.textSecondaryColor, 0.7) }
    Behavior on opacity { NumberAnimation { duration: Motion.ms(220); easing.type: Easing.OutQuint } }
    Behavior on scale { NumberAnimation { duration: Motion.ms(220); easing.type: Easing.OutQuint } }
    Behavior on color { ColorAnimation { duration: Motion.ms(200) } }
    Behavior on border.color { ColorAnimation { duration: Motion.ms(200) } }

    Icon {
        anchors.centerIn: parent
        visible: circle.isSelected
        name: "check"
        size: 16
        color: Theme.onAccentColor
    }
}
