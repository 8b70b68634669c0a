import QtQuick
import Kolta.Ui
import Kolta.Screens

// A small menu of the other accounts.
Menu {
    id: menu

    function openFor(item, position) {
        if (accounts.others.length === 0 && !accounts.canAdd)
            return
        accounts.refresh()
        openAt(item, position.x, position.y)
    }

    // It may be gone as soon as it is closed.
    function choose(move) {
        const chosen = accounts
        close()
        move(chosen)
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
            unread: accounts.unread[account.slot]
            avatarSize: 30
            subtitle: account.handle
            onClicked: {
                const slot = account.slot
                menu.choose(accounts => accounts.switchTo(slot))
            }
        }
    }
    PersonRow {
        objectName: "addAccount"
        implicitWidth: 220
        width: parent ? parent.width : implicitWidth
        visible: accounts.canAdd
        avatarIcon: "person_add"
        avatarSize: 30
        avatar.color: Theme.selectedColor
        name: Texts.addAccount
        onClicked: menu.choose(accounts => accounts.add())
    }
}
