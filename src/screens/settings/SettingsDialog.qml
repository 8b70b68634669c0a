import QtQuick
import Kolta.Ui
import Kolta.Screens

// Everything that can be set, and the ways to the account's own pages.
PanelDialog {
    id: dialog

    readonly property var cards: table.cards

    objectName: "settingsDialog"
    title: Texts.settings
    radius: 16
    maximumWidth: 420
    maximumHeight: 600
    sideSpace: 12
    topSpace: 32
    Keys.onUpPressed: KeyboardFocus.step(false)
    Keys.onDownPressed: KeyboardFocus.step(true)

    buttons: IconButton {
        id: more
        objectName: "settingsMenuButton"
        width: 36
        height: 36
        icon: "more_vert"
        iconSize: 20
        label: Texts.moreOfSettings
        color: Theme.textSecondaryColor
        onClicked: menu.openAt(more, width - 144, height + 4)
    }

    SettingsCards {
        id: table
        onLeaving: dialog.close()
    }
    SignedInAccounts {
        id: accounts
        onLossFeared: question.open()
    }
    PopupLoader {
        id: question
        sourceComponent: ConfirmDialog {
            title: Texts.logOutTitle
            message: Texts.unsentIsLost
            confirmText: Texts.logOut
            isDanger: true
            onAccepted: accounts.logOutAnyway()
        }
    }
    Menu {
        id: menu

        MenuItem {
            objectName: "logOut"
            icon: "logout"
            text: Texts.logOut
            isDanger: true
            onClicked: accounts.logOut()
        }
    }
    ScrollColumn {
        objectName: "settingsList"
        anchors.fill: parent
        sidePadding: 12
        bottomPadding: 12
        barMargin: 12                       // the dialog's corner is round
        spacing: 12

        SettingsHeader {
            width: parent.width
        }
        ProfileCard {
            width: parent.width

            AccountSwitcherRows {
                width: parent.width
            }
        }
        Repeater {
            model: dialog.cards.length      // by their number: a row stays while its value changes

            ProfileCard {
                id: card

                required property int index
                readonly property var settings: dialog.cards[index]

                width: parent.width

                Repeater {
                    model: card.settings.length

                    SettingsItem {
                        required property int index

                        width: card.width
                        setting: card.settings[index]
                        onChosen: table.choose(setting)
                    }
                }
            }
        }
    }
}
