import QtQuick
import Kolta.Ui
import Kolta.Screens

// Asks to whom something goes that another program has handed over.
Page {
    id: screen

    property var shared                     // SharedContent

    objectName: "shareTargetScreen"
    color: Theme.sheetBackgroundColor
    closesOnEscape: true

    ShareTargetChoice {
        id: target
        content: screen.shared
        onSlotChanged: picker.restart()
        onChatsChanged: offer(picker.choice)
    }
    CustomTitleBar {
        id: titleBar
        width: parent.width
        transparent: true
    }
    RecipientPicker {
        id: picker
        objectName: "recipientPicker"
        anchors { top: titleBar.bottom; bottom: parent.bottom; horizontalCenter: parent.horizontalCenter }
        width: Math.min(parent.width, 640)
        focus: true
        title: Texts.share
        subtitle: target.summary
        actionLabel: Texts.send
        isBusy: target.isBusy
        headerExtra: Repeater {
            model: target.accounts
            SendingAccount {
                required property var modelData

                account: modelData
                isChosen: account.slot === target.slot
                onClicked: target.chooseAccount(account.slot)
            }
        }
        Component.onCompleted: target.offer(choice)
        onSubmitted: target.send(choice)
        onCancelled: Navigator.pop()
    }
}
