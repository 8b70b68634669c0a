import QtQuick
import Kolta.Ui

Pressable {
    id: button

    property alias icon: picture.name
    property alias iconSize: picture.size
    property alias color: picture.color
    property string label                   // what it does: its tip, and for those who can't see the icon

    implicitWidth: 40
    implicitHeight: 40
    radius: height / 2
    opacity: enabled ? 1 : 0.4
    Accessible.role: Accessible.Button
    Accessible.name: label

    Icon {
        id: picture
        anchors.centerIn: parent
    }
    Tip { text: button.label }
}
