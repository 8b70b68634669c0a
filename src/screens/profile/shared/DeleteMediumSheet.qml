import QtQuick
import Kolta.Ui
import Kolta.Screens

// Asks for whom the message of a shared picture is to be deleted.
Sheet {
    id: sheet

    required property mediumDeletion question

    objectName: "deleteMediumSheet"
    radius: 20
    Component.onDestruction: question.dismiss()     // unless it has its answer
    Keys.onUpPressed: KeyboardFocus.step(false)
    Keys.onDownPressed: KeyboardFocus.step(true)

    Label {
        objectName: "deleteMediumLoss"
        width: parent.width
        visible: text !== ""
        padding: 12
        text: sheet.question.loss
        color: Theme.textSecondaryColor
        font { pixelSize: 13; weight: 500 }
        horizontalAlignment: Text.AlignHCenter
        wrapMode: Text.Wrap
    }
    SheetChoice {
        objectName: "deleteMediumForMe"
        icon: "delete_outline"
        text: Texts.deleteMediumForMe
        onClicked: sheet.question.choose(false)
    }
    SheetChoice {
        objectName: "deleteMediumForAll"
        visible: sheet.question.isMine
        icon: "delete_forever"
        text: Texts.deleteMediumForAll
        isDanger: true
        onClicked: sheet.question.choose(true)
    }
    SheetChoice {
        objectName: "keepMedium"
        icon: "close"
        text: Texts.cancel
    }
}
