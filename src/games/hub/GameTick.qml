import QtQuick
import Kolta.Ui
import Kolta.Screens

// A grey ring, or a tick on green.
Rectangle {
    id: tick

    property bool isOn: false

    width: 22
    height: 22
    radius: 11
    color: Qt.alpha(GameColors.green, isOn ? 1 : 0)
    border { width: 1.5; color: isOn ? GameColors.green : Qt.alpha(Theme.textSecondaryColor, 0.6) }
    Behavior on color { ColorAnimation { duration: Motion.ms(150) } }
    Behavior on border.color { ColorAnimation { duration: Motion.ms(150) } }

    Icon {
        anchors.centerIn: parent
        name: "check"
        size: 16
        color: "white"
        opacity: tick.isOn ? 1 : 0
        Behavior on opacity { NumberAnimation { duration: Motion.ms(150) } }
    }
}
