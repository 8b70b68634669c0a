import QtQuick
import Kolta.Ui

// Asks for whom a chat's messages are to go.
Dialog {
    id: dialog

    property bool isForEveryone: true       // may be chosen
    signal chosen(bool forEveryone)

    objectName: "clearChatDialog"

    component Answer: TextButton {
        width: parent.width
        textColor: Theme.foregroundColor
        font { pixelSize: 15; weight: 400 }
    }
    Label {
        width: parent.width
        text: Texts.deleteAllMessagesQuestion
        font { pixelSize: 16; weight: 600 }
        horizontalAlignment: Text.AlignHCenter
        wrapMode: Text.Wrap
    }
    Column {
        width: parent.width
        topPadding: 12
        spacing: 4

        Answer {
            objectName: "clearForMeButton"
            text: Texts.clearForMe
            onClicked: {
                dialog.close()
                dialog.chosen(false)
            }
        }
        Answer {
            objectName: "clearForEveryoneButton"
            visible: dialog.isForEveryone
            text: Texts.clearForEveryone
            textColor: Theme.dangerColor
            onClicked: {
                dialog.close()
                dialog.chosen(true)
            }
        }
        Item {
            width: 1
            height: 0
        }
        Answer {
            objectName: "cancelButton"
            text: Texts.cancel
            textColor: Theme.textSecondaryColor
            onClicked: dialog.close()
        }
    }
}
