import QtQuick
import Kolta.Ui
import Kolta.Screens

AccountPage {
    id: page

    title: Texts.passwordRecovery
    shownForm: form
    spacing: 24

    ForgotPasswordForm {
        id: form
        onCodeSent: login => Navigator.push("ResetCodeScreen", { login: login })
    }
    Label {
        width: parent.width
        horizontalAlignment: Text.AlignHCenter
        text: Texts.passwordRecoveryHint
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
        LoginField {
            id: login
            line.focus: true
            errorText: form.fieldErrors.login || ""
            onAccepted: submit.clicked()
        }
        SubmitButton {
            id: submit
            text: Texts.sendCode
            isBusy: form.isBusy
            onClicked: form.submit(login.text)
        }
    }
}
