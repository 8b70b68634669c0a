import QtQuick
import Kolta.Ui

// Asks before a group is left or deleted, or loses a member.
Dialog {
    id: dialog

    property var deed

    function ask(text, deedText, then) {
        question.shownText = text
        confirm.text = deedText
        deed = then
        open()
    }

    objectName: "groupQuestion"
    maximumWidth: 340
    onAccepted: {
        close()
        deed()
    }

    CentredText {
        id: question
        objectName: "groupQuestionText"
        width: parent.width
        bottomPadding: 12
        font { pixelSize: 16; weight: 600 }
    }
    Column {
        width: parent.width
        spacing: 8

        TextButton {
            id: confirm
            objectName: "confirmButton"
            width: parent.width
            height: 42
            textColor: Theme.dangerColor
            font.pixelSize: 15
            onClicked: dialog.accepted()
        }
        TextButton {
            objectName: "cancelButton"
            width: parent.width
            height: 42
            text: Texts.cancel
            textColor: Theme.textSecondaryColor
            font.pixelSize: 15
            onClicked: dialog.close()
        }
    }
}
