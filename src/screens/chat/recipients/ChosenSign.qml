import QtQuick
import Kolta.Ui

// Whether a recipient is chosen.
Rectangle {
    id: sign

    property bool isChosen: false
    property alias iconSize: check.size
    property color chosenColor: Theme.accentColor
    property alias checkColor: check.color

    implicitWidth: 24
    implicitHeight: 24
    radius: height / 2
    color: Qt.alpha(chosenColor, isChosen ? 1 : 0)
    border { width: 1.5; color: isChosen ? chosenColor : Qt.alpha(Theme.textSecondaryColor, 0.6) }
    Behavior on color { ColorAnimation { duration: Motion.ms(150) } }
    Behavior on border.color { ColorAnimation { duration: Motion.ms(150) } }

    Icon {
        id: check
        anchors.centerIn: parent
        visible: sign.isChosen
        name: "check"
        size: 16
        color: Theme.onAccentColor
    }
}
