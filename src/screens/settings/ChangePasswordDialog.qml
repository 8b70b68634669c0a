import QtQuick
import Kolta.Ui
import Kolta.Screens

// Has a code mailed, and then takes it with the new password.
Dialog {
    id: dialog

    component Field: TextField {
        width: parent.width
        implicitHeight: 46
        radius: 10
        color: Theme.cardColor
        hasOutline: false
        font.pixelSize: 15
        hintSize: 15
    }

    objectName: "changePasswordDialog"
    maximumWidth: Math.min(380, width - 80)
    padding: 20
    onAccepted: change.isCodeSent ? change.save(code.text, password.text, repeated.text) : change.sendCode()
    onClosed: change.leave()

    PasswordChange {
        id: change
        onCodeSent: code.forceActiveFocus()
        onSaved: dialog.close()
    }
    Label {
        width: parent.width
        text: Texts.passwordChange
        font { pixelSize: 18; weight: 700 }
        horizontalAlignment: Text.AlignHCenter
    }
    Label {
        width: parent.width
        visible: !change.isCodeSent
        text: Texts.passwordChangeHint
        color: Theme.textSecondaryColor
        font.pixelSize: 13
        lineHeight: 13 * 1.35
        lineHeightMode: Text.FixedHeight
        horizontalAlignment: Text.AlignHCenter
        wrapMode: Text.Wrap
    }
    Column {
        width: parent.width
        visible: change.isCodeSent
        spacing: 10

        Field {
            id: code
            objectName: "passwordCode"
            hint: Texts.passwordCodeField
            inputMethodHints: Qt.ImhDigitsOnly
            Keys.onReturnPressed: password.input.forceActiveFocus()
            Keys.onEnterPressed: password.input.forceActiveFocus()
        }
        Field {
            id: password
            objectName: "newPassword"
            hint: Texts.passwordNewField
            input.echoMode: isRevealed ? TextInput.Normal : TextInput.Password
            Keys.onReturnPressed: repeated.forceActiveFocus()
            Keys.onEnterPressed: repeated.forceActiveFocus()

            IconButton {
                objectName: "revealPasswords"
                width: 36
                height: 36
                icon: password.isRevealed ? "visibility" : "visibility_off"
                iconSize: 18
                label: password.isRevealed ? Texts.hidePassword : Texts.showPassword
                color: Theme.textSecondaryColor
                onClicked: password.isRevealed = !password.isRevealed
            }
        }
        Field {
            id: repeated
            objectName: "repeatedPassword"
            hint: Texts.passwordRepeatField
            input.echoMode: password.input.echoMode
        }
    }
    Label {
        objectName: "passwordError"
        width: parent.width
        visible: text !== ""
        text: change.error
        color: Theme.missedColor
        font.pixelSize: 13
        horizontalAlignment: Text.AlignHCenter
        wrapMode: Text.Wrap
    }
    Row {
        width: parent.width
        topPadding: 4
        spacing: 8

        Button {
            objectName: "cancelButton"
            width: (parent.width - parent.spacing) / 2
            enabled: !change.isBusy
            text: Texts.passwordCancel
            color: "transparent"
            textColor: Theme.textSecondaryColor
            font.pixelSize: confirm.font.pixelSize
            onClicked: dialog.close()
        }
        Button {
            id: confirm
            objectName: "confirmButton"
            width: (parent.width - parent.spacing) / 2
            isBusy: change.isBusy
            text: change.isCodeSent ? Texts.passwordSave : Texts.passwordSendCode
            color: Theme.channelColor
            textColor: "white"
            font.pixelSize: width < 140 ? 13 : 15
            onClicked: dialog.accepted()
        }
    }
}
