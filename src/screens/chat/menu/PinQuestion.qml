import QtQuick
import Kolta.Ui

// Asks before a message is pinned or unpinned for everybody.
Dialog {
    id: question

    required property bool isPinned         // as it will be
    required property string text           // the message's

    radius: 18
    color: Theme.cardColor
    titleSize: 17
    title: isPinned ? Texts.pinQuestion : Texts.unpinQuestion
    onAccepted: close()

    Row {
        width: parent.width
        spacing: 8

        Icon {
            visible: question.isPinned
            name: "push_pin"
            size: 18
            color: Theme.accentColor
        }
        OutlinedIcon {
            visible: !question.isPinned
            name: "push_pin"
            size: 18
            color: Theme.accentColor
        }
        RichText {
            width: parent.width - 26
            text: question.text
            color: Theme.textSecondaryColor
            font.pixelSize: 14
            maximumLineCount: 2
        }
    }
    actions: [
        TextButton {
            objectName: "cancelButton"
            text: Texts.cancel
            onClicked: question.close()
        },
        TextButton {
            objectName: "confirmButton"
            text: question.isPinned ? Texts.pin : Texts.unpin
            textColor: Theme.accentColor
            font.weight: 600
            onClicked: question.accepted()
        }
    ]
}
