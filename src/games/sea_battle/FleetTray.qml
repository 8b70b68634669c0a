import QtQuick
import Kolta.Ui
import Kolta.Screens

// The ships that are still to be placed, the longest first.
Item {
    id: tray

    required property FleetPlacement fleet
    property color pen

    height: 36

    Row {
        anchors.centerIn: parent
        spacing: 6

        Repeater {
            model: [4, 3, 2, 1]
            Pressable {
                id: chip

                required property int modelData
                readonly property int count: tray.fleet.tray[modelData]
                readonly property bool isPicked: tray.fleet.trayPick === modelData

                objectName: "trayShip" + modelData
                width: content.width + 16
                height: tray.height
                visible: count > 0
                radius: 10
                Accessible.role: Accessible.RadioButton
                Accessible.name: modelData + " " + number.text
                Accessible.checked: isPicked
                onClicked: tray.fleet.pick(modelData)

                Rectangle {
                    anchors.fill: parent
                    radius: chip.radius
                    color: "transparent"
                    border { width: chip.isPicked ? 2 : 1; color: chip.isPicked ? tray.pen : Theme.dividerColor }
                }
                Row {
                    id: content
                    anchors.centerIn: parent
                    spacing: 4

                    SmallShip {
                        length: chip.modelData
                        color: tray.pen
                    }
                    Label {
                        id: number
                        anchors.verticalCenter: parent.verticalCenter
                        text: "×" + chip.count
                        font { pixelSize: 13; weight: 600 }
                    }
                }
            }
        }
    }
    RichText {
        anchors.centerIn: parent
        visible: tray.fleet.isComplete
        text: Texts.fleetTrayEmpty
        color: Theme.textSecondaryColor
        font.pixelSize: 14
    }
}
