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
}
