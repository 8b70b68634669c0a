import QtQuick
import Kolta.Ui
import Kolta.Screens

// Whether the user takes one more ship, which the service places outside the sectors.
Pressable {
    id: chip

    property bool isOn: true
    readonly property color ink: Notebook.ink(Theme.dark)

    objectName: "neutralShip"
    height: 48
    radius: 12
    Accessible.role: Accessible.CheckBox
    Accessible.name: Texts.fleetNeutral
    Accessible.checked: isOn

    RoundedBox {
        anchors.fill: parent
        radius: chip.radius
        color: "transparent"
        borderWidth: chip.isOn ? 1.6 : 1
        borderColor: chip.isOn ? chip.ink : Theme.dividerColor
    }
    SmallShip {
        id: ship
        x: 12
        anchors.verticalCenter: parent.verticalCenter
        length: 2
        color: chip.ink
    }
    Column {
        anchors { left: ship.right; leftMargin: 10; right: tick.left; rightMargin: 6; verticalCenter: parent.verticalCenter }
        spacing: 2

        Label {
            width: parent.width
            text: Texts.fleetNeutral
            font { pixelSize: 13; weight: 500 }
        }
        Label {
            width: parent.width
            text: Texts.fleetNeutralLine
            color: Theme.textSecondaryColor
            font.pixelSize: 11
        }
    }
    GameTick {
        id: tick
        anchors { right: parent.right; rightMargin: 12; verticalCenter: parent.verticalCenter }
        isOn: chip.isOn
    }
}
