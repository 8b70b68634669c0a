import QtQuick
import Kolta.Ui

// Says in place of the composer why nothing can be written.
Item {
    id: plate

    property alias text: label.text
    property alias icon: sign.name

    implicitHeight: 64

    PointerShield { anchors.fill: parent }
    RoundedBox {
        anchors { fill: parent; leftMargin: 14; rightMargin: 14; topMargin: 8; bottomMargin: 10 }
        radius: 23
        color: Theme.cardColor
        borderColor: Theme.dividerColor
        borderWidth: 0.5

        Row {
            anchors.centerIn: parent
            spacing: 8
            Icon {
                id: sign
                anchors.verticalCenter: parent.verticalCenter
                visible: name !== ""
                size: 16
                color: Theme.textSecondaryColor
            }
            Label {
                id: label
                objectName: "plateText"
                anchors.verticalCenter: parent.verticalCenter
                width: Math.min(implicitWidth, plate.width - 60 - (sign.visible ? 24 : 0))
                color: Theme.textSecondaryColor
                font.pixelSize: 14
            }
        }
    }
}
