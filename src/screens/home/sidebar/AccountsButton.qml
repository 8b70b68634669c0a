import QtQuick
import Kolta.Ui
import Kolta.Screens

// Opens the accounts of this machine; the other button of the mouse goes straight to one of them.
Pressable {
    id: button

    objectName: "accountsButton"
    implicitWidth: 44
    implicitHeight: 44
    radius: 22
    acceptedButtons: Qt.LeftButton | Qt.RightButton
    Accessible.role: Accessible.ButtonMenu
    Accessible.name: Texts.accounts
    onClicked: menu.open()
    onRightClicked: position => quick.openAt(position)
    onHeld: quick.openAt(Qt.point(width / 2, 0))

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
        id: menu
        sourceComponent: Menu {
            origin: button.mapToItem(null, 0, -8)

            AccountSwitcherRows {
                width: parent ? parent.width : implicitWidth
            }
            MenuSeparator {}
            PersonRow {                     // without it voice messages can be recorded
                objectName: "sendOnEnter"
                width: parent ? parent.width : implicitWidth
                avatarIcon: "keyboard_return"
                avatarSize: 36
                avatar.color: Theme.selectedColor
                name: Texts.sendOnEnter
                subtitle: Texts.sendOnEnterHint
                Accessible.role: Accessible.CheckBox
                Accessible.checked: ChatSettingsProvider.sendOnEnter
                onClicked: ChatSettingsProvider.sendOnEnter = !ChatSettingsProvider.sendOnEnter

                Switch {
                    enabled: false
                    checked: ChatSettingsProvider.sendOnEnter
                }
            }
            MenuSeparator {}
            PersonRow {
                objectName: "logOut"
                implicitWidth: 280
                width: parent ? parent.width : implicitWidth
                avatarIcon: "exit_to_app"
                avatarSize: 36
                avatar.color: Theme.selectedColor
                name: Texts.logOut
                nameColor: Theme.dangerColor
                onClicked: accounts.logOut()
            }
        }
    }
    SignedInAccounts {
        id: accounts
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
