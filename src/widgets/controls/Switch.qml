import QtQuick
import Kolta.Ui

// As a CheckBox, for what takes effect at once.
Pressable {
    id: control

    property bool checked: false
    property color color: Theme.accentColor     // while it is on
    signal toggled()

    implicitWidth: 46
    implicitHeight: 28
    radius: height / 2
    hasVeil: false
    pressMeaning: checked
    Accessible.role: Accessible.CheckBox
    Accessible.checked: checked
    onClicked: toggled()

    Rectangle {
        anchors.fill: parent
        radius: control.radius
        color: control.checked ? control.color : Qt.alpha(Theme.textSecondaryColor, 0.35)
        Behavior on color { ColorAnimation { duration: Motion.ms(150) } }

        Rectangle {
            x: control.checked ? parent.width - width - 3 : 3
            anchors.verticalCenter: parent.verticalCenter
            width: 22
            height: 22
            radius: 11
            color: "white"
            Behavior on x { NumberAnimation { duration: Motion.ms(150); easing.type: Easing.OutCubic } }
        }
    }
}
