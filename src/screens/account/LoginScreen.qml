import QtQuick
import Kolta.Ui
import Kolta.Screens

AccountPage {
    id: page

    function openRegistration() {
        form.clearError()
        Navigator.push("RegisterScreen", {}, email => { if (email) login.text = email })
    }

    readonly property bool isSideBySide: phone.isAvailable && width >= 820

    maximumWidth: isSideBySide ? 760 : 400
    shownForm: form
    leadsBack: goingBack.visible && goingBack.enabled
    onBackWanted: accounts.goBack()
    spacing: isLow ? 2 : 8

    SignInForm {
        id: form
    }
    SignedInAccounts {
        id: accounts
    }
    TextButton {
        id: goingBack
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

        Grid {
            id: ways

            readonly property real half: (width - 65) / 2

            width: parent.width
            columns: page.isSideBySide ? 3 : 1
            verticalItemAlignment: Grid.AlignVCenter

            QrLoginBlock {
                id: phone
                objectName: "qrLogin"
                width: page.isSideBySide ? ways.half : ways.width
            }
            Item {
                width: page.isSideBySide ? 65 : ways.width
                height: page.isSideBySide ? Math.max(phone.height, fields.height) : 56
                visible: phone.isAvailable

                Divider {
                    visible: !page.isSideBySide
                    width: parent.width
                    anchors.verticalCenter: parent.verticalCenter
                }
                Rectangle {
                    visible: page.isSideBySide
                    anchors.horizontalCenter: parent.horizontalCenter
                    width: 1
                    height: parent.height
                    color: Theme.dividerColor
                }
                Rectangle {
                    anchors.centerIn: parent
                    width: or.width + 16
                    height: or.height + 16
                    radius: 12
                    color: Theme.cardColor
                    Label {
                        id: or
                        anchors.centerIn: parent
                        text: Texts.orElse
                        color: Theme.textSecondaryColor
                        font.pixelSize: 13
                    }
                }
            }
            Column {
                id: fields
                width: page.isSideBySide ? ways.half : ways.width
                spacing: 16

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
