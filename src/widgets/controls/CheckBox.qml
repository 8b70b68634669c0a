import QtQuick
import Kolta.Ui

// Shows what it is told; whoever holds the value changes it when the user asks for that.
Pressable {
    id: box

    property bool checked: false
    signal toggled()

    implicitWidth: 36
    implicitHeight: 36
    radius: 18
    pressMeaning: checked
    Accessible.role: Accessible.CheckBox
    Accessible.checked: checked
    onClicked: toggled()

    Rectangle {
        anchors.centerIn: parent
        width: 20
        height: 20
        radius: 5
        color: box.checked ? Theme.accentColor : "transparent"
        border { width: box.checked ? 0 : 2; color: Theme.textSecondaryColor }

        Icon {
            anchors.centerIn: parent
            visible: box.checked
            name: "check"
            size: 16
            color: Theme.onAccentColor
        }
    }
}
