import QtQuick
import Kolta.Ui
import Kolta.Screens

// One of the machine's accounts, with what waits for it.
PersonRow {
    id: row

    required property accountLook account
    required property int unread

    objectName: "account" + account.slot
    name: account.name
    avatarUrl: account.avatarUrl
    avatarSize: 36
    avatar.color: Theme.selectedColor       // menus have the colour of cards
    subtitle: account.details
    isPressable: !account.isActive

    UnreadPill {
        count: row.unread
        isQuiet: row.account.isQuiet
    }
}
