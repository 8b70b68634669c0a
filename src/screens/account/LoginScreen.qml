import QtQuick
import Kolta.Ui
import Kolta.Screens

AccountPage {
    id: page

    function openRegistration() {
        form.clearError()
        Navigator.push("RegisterScreen", {}, email => { if (email) login.text = email })
    }

    shownForm: form
    spacing: isLow ? 2 : 8

    SignInForm {
        id: form
    }
    SignedInAccounts {
        id: accounts
    }
    TextButton {
        objectName: "backToAccount"
        width: Math.min(implicitWidth, parent.width)
        visible: accounts.returnName !== ""
        enabled: !form.isBusy
        icon: "arrow_back"
        text: Texts.backToAccount.arg(accounts.returnName)
        onClicked: accounts.goBack()
    }
    Label {
        anchors.horizontalCenter: parent.horizontalCenter
        leftPadding: 12                         // the last letter has its spacing too
        bottomPadding: page.isLow ? 8 : 24
        text: "KOLTA"
        font { pixelSize: 46; weight: 200; letterSpacing: 12 }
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
            next: password
        }
        PasswordField {
            id: password
            objectName: "passwordField"
            errorText: form.fieldErrors.password || ""
            onAccepted: submit.clicked()
        }
        SubmitButton {
            id: submit
            text: Texts.logIn
            isBusy: form.isBusy
            onClicked: form.submit(login.text, password.text)
        }
    }
    Item {
        width: 1
        height: 4
        visible: !page.isLow
    }
    TextButton {
        objectName: "forgotPasswordButton"
        anchors.horizontalCenter: parent.horizontalCenter
        text: Texts.forgotPassword
        onClicked: {
            form.clearError()
            Navigator.push("ForgotPasswordScreen")
        }
    }
    TextButton {
        objectName: "registerButton"
        anchors.horizontalCenter: parent.horizontalCenter
        text: Texts.noAccountRegister
        onClicked: page.openRegistration()
    }
    MakerCredit {}
}
