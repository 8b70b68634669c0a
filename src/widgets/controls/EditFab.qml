import QtQuick
import Kolta.Ui

// The pill over a photo that opens the editor.
Pressable {
    id: fab

    implicitWidth: content.width + 28
    implicitHeight: content.height + 18
    radius: 20
    Accessible.role: Accessible.Button
    Accessible.name: label.text

    RoundedBox {
        z: -1
        anchors.fill: parent
        radius: fab.radius
        color: Qt.alpha("black", 0.6)
        borderColor: Qt.alpha("white", 0.16)
        borderWidth: 0.5
    }
    Row {
        id: content
        anchors.centerIn: parent
        spacing: 7
        Icon {
            anchors.verticalCenter: parent.verticalCenter
            name: "edit"
            size: 18
            color: Theme.accentColor
        }
        Label {
            id: label
            anchors.verticalCenter: parent.verticalCenter
            text: Texts.editPicture
            color: "white"
            font { pixelSize: 14; weight: 600 }
        }
    }
}
