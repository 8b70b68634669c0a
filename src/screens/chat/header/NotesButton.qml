import QtQuick
import Kolta.Ui
import Kolta.Screens

// The avatar of the user's chat with themselves: its menu, which clears it.
Pressable {
    id: button

    required property ConversationHead chat

    objectName: "notesButton"
    radius: width / 2
    Accessible.role: Accessible.ButtonMenu
    Accessible.name: Texts.notesMenu
    onClicked: menu.open()

    PopupLoader {
        id: menu
        sourceComponent: Menu {
            radius: 12
            origin: button.mapToItem(null, button.width - 180, button.height + 6)

            MenuItem {
                objectName: "clearNotesItem"
                implicitHeight: 48
                icon: "delete_sweep"
                text: Texts.clearChat
                font.pixelSize: 15
                isDanger: true
                onClicked: question.open()
            }
        }
    }
    PopupLoader {
        id: question
        sourceComponent: ClearChatDialog {
            onChosen: forEveryone => button.chat.clearChat(forEveryone)
        }
    }
}
