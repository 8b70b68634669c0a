import QtQuick
import Kolta.Ui
import Kolta.Screens

// Takes the code that was mailed for a new password.
AccountPage {
    id: page

    property alias login: form.login

    title: Texts.enterCode
    shownForm: form
    spacing: 24
    Component.onCompleted: boxes.focusFirst()

    ResetCodeForm {
        id: form
        onCodeAccepted: code => Navigator.push("NewPasswordScreen", { login: login, code: code })
        onCodeSentAgain: {
            boxes.clear()
            if (page.activeFocus)           // else the next page has it already
                boxes.focusFirst()
            AppToast.show(Texts.codeSentAgain)
        }
    }
    Column {
        width: parent.width
        spacing: 4

        Label {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            text: Texts.codeSentToEmail
            color: Theme.textSecondaryColor
            font.pixelSize: 15
            wrapMode: Text.Wrap
        }
        Label {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            text: form.login
            font { pixelSize: 15; weight: 700 }
            elide: Text.ElideMiddle
        }
    }
    FrostedPanel {
        width: parent.width
        backdrop: page.backdrop

        ErrorBox {
            objectName: "errorBox"
            text: form.error
        }
        DigitBoxes {
            id: boxes
            anchors.horizontalCenter: parent.horizontalCenter
            width: Math.min(parent.width, 328)
            onCompleted: form.submit(code)
        }
        Label {
            objectName: "expiryText"
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            text: form.expiryText
            color: form.isUrgent ? Theme.dangerColor : Theme.textSecondaryColor
            font.pixelSize: 14
        }
        Item {
            width: parent.width
            height: 36

            Label {
                anchors.centerIn: parent
                visible: form.secondsToResend > 0
                text: Texts.resendCodeIn.arg(form.secondsToResend)
                color: Theme.textSecondaryColor
                font.pixelSize: 14
            }
            TextButton {
                objectName: "resendButton"
                anchors.centerIn: parent
                visible: form.secondsToResend === 0
                enabled: !form.isBusy
                text: Texts.resendCode
                onClicked: form.resend()
            }
        }
        SubmitButton {
            text: Texts.confirm
            isBusy: form.isBusy
            enabled: !form.isBusy && boxes.code.length === boxes.count
            onClicked: form.submit(boxes.code)
        }
    }
}
