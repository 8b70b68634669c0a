import QtQuick
import Kolta.Ui
import Kolta.Screens

// Asks for a new address and the password, and then for the code that went there.
Item {
    id: change

    required property ProfileEditing editing
    property string address                 // stays for another try

    component Cancel: TextButton {
        objectName: "cancelButton"
        text: Texts.cancel
    }
    component Deed: TextButton {
        objectName: "confirmButton"
        color: Theme.accentColor
        textColor: Theme.onAccentColor
    }

    function begin() { request.open() }

    visible: false

    Connections {
        target: change.editing
        function onEmailCodeSent() { confirmation.open() }
    }
    PopupLoader {
        id: request
        sourceComponent: Dialog {
            id: first
            title: Texts.changeEmail
            onOpened: email.forceActiveFocus()
            onAccepted: {
                change.address = email.text
                close()
                change.editing.requestEmailChange(email.text, password.text)
            }

            TextField {
                id: email
                objectName: "newEmail"
                width: parent.width
                implicitHeight: 48
                hint: Texts.newEmail
                hintSize: 16
                text: change.address
                inputMethodHints: Qt.ImhEmailCharactersOnly
                Keys.onReturnPressed: password.input.forceActiveFocus()
                Keys.onEnterPressed: password.input.forceActiveFocus()
            }
            TextField {
                id: password
                objectName: "currentPassword"
                width: parent.width
                implicitHeight: 48
                hint: Texts.currentPassword
                hintSize: 16
                isPassword: true
            }
            actions: [
                Cancel { onClicked: first.close() },
                Deed { text: Texts.sendCode; onClicked: first.accepted() }
            ]
        }
    }
    PopupLoader {
        id: confirmation
        sourceComponent: Dialog {
            id: second
            title: Texts.confirmation
            maximumWidth: 360
            onOpened: code.forceActiveFocus()
            onAccepted: {
                close()
                change.editing.confirmEmailChange(code.text)
            }

            Label {
                width: parent.width
                text: Texts.enterCodeFromEmail
                color: Theme.textSecondaryColor
                font.pixelSize: 14
                wrapMode: Text.Wrap
            }
            TextField {
                id: code
                objectName: "emailCode"
                width: parent.width
                implicitHeight: 56
                hint: "000000"
                hintFont: font
                hintColor: Qt.alpha(Theme.textSecondaryColor, 0.5)
                horizontalAlignment: Text.AlignHCenter
                font { pixelSize: 24; letterSpacing: 8 }
                inputMethodHints: Qt.ImhDigitsOnly
            }
            actions: [
                Cancel { onClicked: second.close() },
                Deed { text: Texts.confirm; onClicked: second.accepted() }
            ]
        }
    }
}
