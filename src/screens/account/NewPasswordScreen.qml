import QtQuick
import Kolta.Ui
import Kolta.Screens

AccountPage {
    id: page

    property alias login: form.login
    property alias code: form.code

    title: Texts.setNewPassword
    shownForm: form
    spacing: 24

    NewPasswordForm {
        id: form
        onSaved: {
            Navigator.popToFirst()
            Navigator.push("PasswordResetSuccessScreen")
        }
    }
    Label {
        width: parent.width
        horizontalAlignment: Text.AlignHCenter
        text: Texts.setNewPassword
        color: Theme.textSecondaryColor
        font.pixelSize: 15
        wrapMode: Text.Wrap
    }
    FrostedPanel {
        width: parent.width
        backdrop: page.backdrop

        ErrorBox {
            objectName: "errorBox"
            text: form.error
        }
        PasswordField {
            id: password
            objectName: "passwordField"
            line.focus: true
            label: Texts.newPassword
            errorText: form.fieldErrors.password || ""
            next: confirmation
        }
        PasswordField {
            id: confirmation
            objectName: "confirmationField"
            label: Texts.confirmPassword
            errorText: form.fieldErrors.confirmation || ""
            onAccepted: submit.clicked()
        }
        SubmitButton {
            id: submit
            text: Texts.savePassword
            isBusy: form.isBusy
            onClicked: form.submit(password.text, confirmation.text)
        }
    }
}
