import QtQuick
import Kolta.Ui
import Kolta.Screens

// The accounts of this machine, and room for another one.
Column {
    id: rows

    Component.onCompleted: accounts.refresh()

    SignedInAccounts {
        id: accounts
    }
    Repeater {
        model: accounts.all
        AccountRow {
            required property var modelData

            width: rows.width
            account: modelData
            onClicked: if (isPressable) accounts.switchTo(account.slot)
        }
    }
    PersonRow {
        objectName: "addAccount"
        width: rows.width
        visible: accounts.canAdd
        avatarIcon: "person_add"
        avatarSize: 36
        name: Texts.addAccount
        onClicked: accounts.add()
    }
}
