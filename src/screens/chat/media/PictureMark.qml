import QtQuick
import Kolta.Ui

// Whether a picture of an album is selected.
Rectangle {
    id: mark

    property bool isSelected: false

    width: 22
    height: 22
    radius: 11
    color: isSelected ? Theme.dangerColor : Qt.alpha("black", 0.26)
    border { width: 2; color: isSelected ? Theme.dangerColor : Qt.alpha("white", 0.7) }
    Behavior on color { ColorAnimation { duration: Motion.ms(150) } }

    Icon {
        anchors.centerIn: parent
        name: "check"
        size: 14
        color: "white"
        opacity: mark.isSelected ? 1 : 0
        Behavior on opacity { NumberAnimation { duration: Motion.ms(150) } }
    }
}
