import QtQuick
import Kolta.Ui
import Kolta.Screens

// Takes the phone number that is to belong to the account.
Dialog {
    id: dialog

    property bool isChange: false           // from another one

    function go() {
        const phone = PhoneFlow.numberIn(field.text)
        if (phone === "")
            return
        close()
        if (isChange)
            PhoneFlow.askForNew(phone)
        else
            Navigator.showPopup("PhoneVerifyDialog", { phone: phone })
    }

    title: isChange ? Texts.newNumber : Texts.bindPhone
    onOpened: field.forceActiveFocus()

    Label {
        width: parent.width
        text: dialog.isChange ? Texts.enterNewPhone : Texts.enterPhoneNumber
        color: Theme.textSecondaryColor
        font.pixelSize: 14
        wrapMode: Text.Wrap
    }
    TextField {
        id: field
        objectName: "phoneField"
        width: parent.width
        implicitHeight: 48
        hint: "+7 (___) ___-__-__"
        hintSize: 16
        inputMethodHints: Qt.ImhDialableCharactersOnly
        onTextEdited: {
            text = PhoneFlow.masked(text)
            input.cursorPosition = text.length
        }
        onAccepted: dialog.go()
    }
    actions: [
        TextButton {
            objectName: "cancelPhone"
            text: Texts.cancel
            textColor: Theme.textSecondaryColor
            onClicked: dialog.close()
        },
        TextButton {
            objectName: "nextPhone"
            text: dialog.isChange ? Texts.sendCode : Texts.next
            textColor: Theme.accentTextColor
            font.weight: 600
            onClicked: dialog.go()
        }
    ]
}
