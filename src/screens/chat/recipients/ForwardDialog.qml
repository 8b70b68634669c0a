import QtQuick
import Kolta.Ui
import Kolta.Screens

// Asks to which chats messages are to be sent on.
Popup {
    id: dialog

    property alias subtitle: picker.subtitle
    property var excludedChatId: 0

    dimColor: Qt.alpha("black", Theme.dark ? 0.54 : 0.38)
    Component.onCompleted: Forwarding.offer(picker.choice, excludedChatId)
    onClosed: Forwarding.answer(null)       // unless it has its answer

    RoundedBox {
        anchors.centerIn: parent
        width: Math.min(400, dialog.width - 32)
        height: Math.min(620, dialog.height - 64)           // below the window's buttons
        opacity: dialog.shown
        scale: 0.94 + 0.06 * dialog.shown
        radius: 20
        color: Theme.sheetBackgroundColor

        PointerShield {
            anchors.fill: parent
        }
        RecipientPicker {
            id: picker
            objectName: "recipientPicker"
            anchors.fill: parent
            focus: true
            title: Texts.forward
            actionLabel: Texts.forward
            onSubmitted: {
                Forwarding.answer(choice)
                dialog.close()
            }
            onCancelled: dialog.close()
        }
    }
}
