import QtQuick
import Kolta.Ui
import Kolta.Screens

// What can be done with a message.
Menu {
    id: menu

    required property MessageRowItem row

    MenuItem {
        objectName: "sendAgainItem"
        visible: menu.row.look.status.canRetry
        text: Texts.sendAgain
        icon: "refresh"
        onClicked: menu.row.messages.retry(menu.row.recordId)
    }
    MenuItem {
        objectName: "answerItem"
        visible: menu.row.look.canAnswer
        text: Texts.reply
        icon: "reply"
        onClicked: menu.row.answer()
    }
    MenuItem {
        readonly property bool isPinned: menu.row.messages.isPinned(menu.row.recordId)

        objectName: isPinned ? "unpinItem" : "pinItem"
        visible: menu.row.recordId > 0 && menu.row.messages.canPin()
        text: isPinned ? Texts.unpin : Texts.pin
        icon: "push_pin"
        onClicked: menu.row.messages.pinToggleWanted(menu.row.message)
    }
    MenuItem {
        objectName: "editItem"
        visible: menu.row.look.canEdit
        text: Texts.edit
        icon: "edit"
        onClicked: menu.row.edit()
    }
    MenuItem {
        objectName: "copyItem"
        visible: menu.row.look.hasText
        text: Texts.copy
        icon: "content_copy"
        onClicked: {
            menu.row.copy()
            AppToast.show(Texts.copied)
        }
    }
    MenuItem {
        objectName: "forwardItem"
        visible: menu.row.look.canAnswer
        text: Texts.forward
        icon: "forward"
        onClicked: menu.row.messages.forwardTo(menu.row.recordId)
    }
}
