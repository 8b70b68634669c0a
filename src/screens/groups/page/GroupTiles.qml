import QtQuick
import Kolta.Ui
import Kolta.Screens

// What is done most with a group, and the menu of the rest.
ProfileActionRow {
    id: tiles

    required property GroupInfo info
    readonly property groupLook look: info.look
    signal searchWanted()
    signal addingWanted()
    signal requestsWanted()

    ProfileActionTile {
        objectName: "muteGroup"
        icon: tiles.look.isMuted ? "notifications_off" : "notifications_none"
        label: tiles.look.isMuted ? Texts.groupUnmute : Texts.groupMute
        onClicked: tiles.info.toggleMute()
    }
    ProfileActionTile {
        objectName: "searchGroup"
        icon: "search"
        label: Texts.groupSearch
        onClicked: tiles.searchWanted()
    }
    ProfileActionTile {
        objectName: "addToGroup"
        icon: "person_add_alt"
        label: Texts.groupAdd
        onClicked: tiles.addingWanted()
    }
    ProfileActionTile {
        id: more
        objectName: "moreOfGroup"
        icon: "more_horiz"
        label: Texts.groupMore
        onClicked: {
            menu.hasPin = tiles.info.hasPin()
            menu.openAt(more, width - 240, height + 4)
        }

        Menu {
            id: menu

            property bool hasPin: false     // when it opened

            radius: 12

            MenuItem {
                objectName: "requestsItem"
                implicitHeight: 48
                visible: tiles.look.decidesRequests
                icon: "how_to_reg"
                text: Texts.joinRequests + (tiles.look.requestCount > 0 ? " · " + tiles.look.requestCount : "")
                onClicked: tiles.requestsWanted()
            }
            MenuItem {
                objectName: "groupPinItem"
                implicitWidth: 240
                implicitHeight: 48
                icon: menu.hasPin ? "lock_open" : "lock_outline"
                text: menu.hasPin ? Texts.removePinProtection : Texts.protectWithPin
                onClicked: Navigator.showPopup(menu.hasPin ? "ChatPinDialog" : "ChatPinSetupDialog", { chatId: tiles.info.chatId })
            }
        }
    }
}
