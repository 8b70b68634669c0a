import QtQuick
import Kolta.Ui
import Kolta.Screens

// Something waits for an account that is not the active one.
Rectangle {
    required property color ringColor

    width: 13
    height: 13
    radius: width / 2
    visible: accounts.hasUnread
    color: Theme.accentColor
    border { width: 2; color: ringColor }

    SignedInAccounts {
        id: accounts
    }
}
