import QtQuick
import Kolta.Ui
import Kolta.Screens

// What can be done with a chat of the list, at the pointer, and the questions that follow.
Menu {
    id: menu

    required property ChatActions actions
    property var chatId
    property chatInQuestion chat

    function ask(chatId, item, x, y) {
        menu.chatId = chatId
        rows.model = actions.menuOf(chatId)
        openAt(item, x, y)
    }
    function choose(name) {
        chat = actions.about(chatId)
        if (chat.id === 0)                  // it has gone while the menu was open
            return
        if (name === "pin")
            actions.togglePin(chatId)
        else if (name === "mute")
            actions.toggleMute(chatId)
        else if (name === "hide")
            actions.hide(chatId)
        else if (name === "unhide")
            actions.unhide(chatId)
        else if (name === "rename")
            Navigator.showPopup("RenameContactDialog", { userId: chat.partnerId, ownName: chat.partnerName })
        else if (name === "clear")
            clearing.open()
        else
            deleting.open()
    }

    radius: 12
    color: Theme.surfaceColor

    Repeater {
        id: rows

        MenuItem {
            required property chatMenuItem modelData
            objectName: modelData.name + "ChatItem"
            text: modelData.label
            icon: modelData.icon
            textColor: modelData.isDanger ? Theme.dangerColor : modelData.isHiding ? Theme.hidingColor : Theme.foregroundColor
            iconColor: textColor
            implicitHeight: 36
            iconSize: 16
            gap: 8
            font.pixelSize: 13
            onClicked: menu.choose(modelData.name)
        }
    }
    PopupLoader {
        id: clearing
        sourceComponent: ClearChatDialog {
            isForEveryone: menu.chat.canClearForEveryone
            onChosen: forEveryone => menu.actions.clear(menu.chat.id, forEveryone)
        }
    }
    PopupLoader {
        id: deleting
        sourceComponent: DeleteChatDialog {
            chat: menu.chat
            onChosen: forEveryone => menu.actions.remove(menu.chat.id, forEveryone)
            onChannelLeft: menu.actions.leaveChannel(menu.chat.id)
        }
    }
}
