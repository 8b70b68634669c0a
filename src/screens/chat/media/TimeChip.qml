import QtQuick
import Kolta.Ui
import Kolta.Screens

// When a message was written and how far it got, on a picture.
Rectangle {
    id: chip

    required property MessageRowItem row

    width: line.width + 12
    height: line.height + 4
    radius: 10
    color: Qt.alpha("black", 0.45)

    Row {
        id: line
        anchors.centerIn: parent
        spacing: 3

        Text {
            anchors.verticalCenter: parent.verticalCenter
            text: chip.row.look.time
            color: "white"
            font.pixelSize: 11
        }
        Loader {
            active: chip.row.look.isMine
            sourceComponent: DeliverySign {
                size: 14
                plainColor: "white"
                status: chip.row.look.status
                canBePressed: false
            }
        }
    }
}
