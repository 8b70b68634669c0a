import QtQuick
import Kolta.Ui
import Kolta.Screens

// Opens the settings; the other button of the mouse goes straight to another account of this machine.
Pressable {
    id: button

    objectName: "settingsButton"
    implicitWidth: 44
    implicitHeight: 44
    radius: 22
    acceptedButtons: Qt.LeftButton | Qt.RightButton
    Accessible.role: Accessible.Button
    Accessible.name: Texts.settings
    onClicked: Navigator.showPopup("SettingsDialog")
    onRightClicked: position => quick.openAt(position)
    canBeHeld: true
    onHeld: quick.openAt(Qt.point(width / 2, 0))
    Keys.onMenuPressed: held()

    RoundedBox {
        z: -1
        anchors.fill: parent
        radius: button.radius
        color: Theme.cardColor
        shadowColor: Qt.alpha("black", Theme.dark ? 0.4 : 0.15)
        shadowOffset: 3
        shadowBlur: 12
    }
    Icon {
        anchors.centerIn: parent
        name: "menu"
    }
    OtherAccountsUnreadDot {
        anchors { right: parent.right; top: parent.top }
        ringColor: Theme.surfaceColor
    }
    PopupLoader {
        id: quick

        function openAt(position) {
            active = true
            item.openFor(button, position)
        }

        sourceComponent: AccountQuickSwitcher {}
    }
}
