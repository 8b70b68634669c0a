import QtQuick
import Kolta.Ui
import Kolta.Screens

// Asks before a message is pinned or unpinned: everybody in the chat sees it.
Dialog {
    id: dialog

    required property PinnedBar pins

    objectName: "pinDialog"
    radius: 18
    color: Theme.cardColor
    onAccepted: {
        close()
        pins.confirm()
    }

    Label {
        objectName: "pinQuestion"
        width: parent.width
        text: dialog.pins.isPinning ? Texts.pinQuestion : Texts.unpinQuestion
        font { pixelSize: 17; weight: 600 }
        wrapMode: Text.Wrap
    }
    Row {
        width: parent.width
        spacing: 8

        Item {
            width: 18
            height: 18

            Icon {
                visible: dialog.pins.isPinning
                name: "push_pin"
                size: 18
                color: Theme.accentColor
            }
            OutlinedIcon {
                visible: !dialog.pins.isPinning
                name: "push_pin"
                size: 18
                color: Theme.accentColor
            }
        }
        RichText {
            width: parent.width - 26
            text: dialog.pins.questionText
            color: Theme.textSecondaryColor
            font.pixelSize: 14
            maximumLineCount: 2
        }
    }
    actions: [
        TextButton {
            objectName: "cancelButton"
            text: Texts.leaveAsItIs
            textColor: Theme.textSecondaryColor
            onClicked: dialog.close()
        },
        TextButton {
            objectName: "confirmButton"
            text: dialog.pins.isPinning ? Texts.pin : Texts.unpin
            textColor: Theme.accentTextColor
            font.weight: 600
            onClicked: dialog.accepted()
        }
    ]
}
