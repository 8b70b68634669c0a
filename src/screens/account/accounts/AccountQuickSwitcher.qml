import QtQuick
import Kolta.Ui
import Kolta.Screens

// A small menu of the other accounts.
Menu {
    id: menu

    property alias accounts: accounts

    function openFor(item, position) {
        if (accounts.others.length === 0 && !accounts.canAdd)
            return
        accounts.refresh()
        openAt(item, position.x, position.y)
    }

    SignedInAccounts {
        id: accounts
    }
    Repeater {
        model: accounts.others
        AccountRow {
            required property var modelData

            implicitWidth: 280
            width: parent ? parent.width : implicitWidth
            account: modelData
            avatarSize: 30
            subtitle: account.handle
            onClicked: {
                menu.close()
                accounts.switchTo(account.slot)
            }
        }
    }
    MenuItem {
        objectName: "addAccount"
        implicitWidth: 220
        implicitHeight: 48
        visible: accounts.canAdd
        icon: "person_add"
        text: Texts.addAccount
        onClicked: accounts.add()
    }
}
