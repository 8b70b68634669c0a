import QtQuick
import Kolta.Ui
import Kolta.Screens

// The accounts of this machine, and room for another one.
Item {
    id: block

    implicitWidth: 280
    implicitHeight: rows.implicitHeight

    Component.onCompleted: accounts.refresh()

    SignedInAccounts {
        id: accounts
    }
    Column {
        id: rows
        width: block.width

        Repeater {
            model: accounts.all
            AccountRow {
                required property var modelData

                width: rows.width
                account: modelData
                unread: accounts.unread[account.slot]
                onClicked: if (isPressable) accounts.switchTo(account.slot)
            }
        }
        PersonRow {
            objectName: "addAccount"
            width: rows.width
            visible: accounts.canAdd
            avatarIcon: "person_add"
            avatarSize: 36
            avatar.color: Theme.selectedColor
            name: Texts.addAccount
            onClicked: accounts.add()
        }
    }
}
