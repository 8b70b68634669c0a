import QtQuick
import Kolta.Ui

// The way out of an open chat.
Pressable {
    id: button

    objectName: "chatBackButton"
    implicitWidth: 46
    implicitHeight: 46
    radius: 23
    Accessible.role: Accessible.Button
    Accessible.name: Texts.back

    Rectangle {
        z: -1
        anchors.fill: parent
        radius: button.radius
        color: Theme.composerButtonColor
    }
    Icon {
        anchors.centerIn: parent
        name: "arrow_back"
        size: 18
    }
}
