import QtQuick
import Kolta.Ui

RoundedBox {
    id: pill

    property alias icon: sign.name
    property alias faintIcon: faintSign.name        // what the icon is a part of
    property alias text: label.text
    property color textColor: "white"

    width: row.width + 24
    height: 30
    radius: height / 2
    color: Qt.alpha("black", 0.38)
    borderWidth: 1
    borderColor: Qt.alpha("white", 0.1)

    Row {
        id: row
        anchors.centerIn: parent
        spacing: 6

        Icon {
            id: sign
            anchors.verticalCenter: parent.verticalCenter
            size: 15
            color: pill.textColor

            Icon {
                id: faintSign
                size: sign.size
                color: Qt.alpha(pill.textColor, 0.35)
            }
        }
        Label {
            id: label
            color: pill.textColor
            font.pixelSize: 13
        }
    }
}
