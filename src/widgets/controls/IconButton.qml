import QtQuick
import Kolta.Ui

Pressable {
    id: button

    property alias icon: picture.name
    property alias iconSize: picture.size
    property alias color: picture.color

    implicitWidth: 40
    implicitHeight: 40
    radius: height / 2
    opacity: enabled ? 1 : 0.4

    Icon {
        id: picture
        anchors.centerIn: parent
    }
}
