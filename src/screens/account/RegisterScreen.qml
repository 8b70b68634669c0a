import QtQuick
import Kolta.Ui
import Kolta.Screens

AccountPage {
    id: page

    title: Texts.registration
    shownForm: form
    spacing: 16

    RegisterForm {
        id: form
        onRegistered: (email, zid, message) => {
            done.email = email
            done.zid = zid
            done.message = message
            done.open()
        }
    }
    ErrorBox {
        objectName: "errorBox"
        text: form.error
    }
    FormField {
        id: name
        objectName: "nameField"
        width: parent.width
        line.focus: true
        icon: "person"
        label: Texts.name
        errorText: form.fieldErrors.name || ""
        next: email
    }
    FormField {
        id: email
        objectName: "emailField"
        width: parent.width
        icon: "email"
        label: Texts.email
        inputMethodHints: Qt.ImhEmailCharactersOnly | Qt.ImhNoAutoUppercase
        errorText: form.fieldErrors.email || ""
        next: password
    }
    PasswordField {
        id: password
        objectName: "passwordField"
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
    Pressable {
        objectName: "birthDateBox"
        width: parent.width
        height: 52
        radius: 12
        Accessible.role: Accessible.Button
        Accessible.name: birthDate.text
        onClicked: {
            picker.date = form.birthDate || "2000-01-01"
            picker.open()
        }

        Rectangle {
            z: -1
            anchors.fill: parent
            radius: 12
            color: Theme.inputFillColor
        }
        Icon {
            x: 12
            anchors.verticalCenter: parent.verticalCenter
            name: "cake"
            size: 20
            color: Theme.textSecondaryColor
        }
        Label {
            id: birthDate
            x: 40
            anchors.verticalCenter: parent.verticalCenter
            width: parent.width - x - 12
            text: form.birthDateText || Texts.birthDateOptional
            color: form.birthDateText ? Theme.foregroundColor : Theme.textSecondaryColor
            font.pixelSize: form.birthDateText ? 16 : 15
        }
    }
    TermsRow {
        width: parent.width
        accepted: form.termsAccepted
        onToggled: form.termsAccepted = !accepted
    }
    SubmitButton {
        id: submit
        text: Texts.register
        isBusy: form.isBusy
        enabled: form.canSubmit
        onClicked: form.submit(name.text, email.text, password.text, confirmation.text)
    }
    MakerCredit {}

    DatePickerDialog {
        id: picker
        earliest: "1920-01-01"
        onPicked: date => form.birthDate = date
    }
    RegisteredDialog {
        id: done
        onClosed: Navigator.pop(done.email)
    }
}
