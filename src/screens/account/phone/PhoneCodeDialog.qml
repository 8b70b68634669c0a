import QtQuick
import Kolta.Ui
import Kolta.Screens

// Takes the code that proves a number: the one that the account has, or the one that it is to get.
Dialog {
    id: dialog

    property string phone
    property bool isCurrent: false

    onOpened: code.takeFocus()

    PhoneProof {
        id: proof
        phone: dialog.phone
    }
    PhoneHead {
        icon: "phone_callback"
        title: dialog.isCurrent ? Texts.confirmCurrentNumber : Texts.phoneVerification
        phone: dialog.phone
    }
    PhoneCode {
        id: code
        heading: proof.isSms ? "" : Texts.waitForTheCall
        question: proof.isSms ? Texts.codeFromSms : Texts.lastFourDigits
        onConfirmed: {
            const digits = text.trim()
            if (digits.length !== 4)
                return
            dialog.close()
            if (dialog.isCurrent)
                PhoneFlow.confirmCurrent(digits)
            else
                PhoneFlow.confirmNew(dialog.phone, digits)
        }
    }
    LinkButton {
        objectName: "ringAgain"
        enabled: proof.secondsToRing === 0 && !proof.isBusy
        text: proof.secondsToRing === 0 ? Texts.resendCall : Texts.resendCallIn.arg(proof.secondsToRing)
        font.underline: false
        onClicked: proof.ring()
    }
    LinkButton {
        objectName: "sendSms"
        isOpen: !proof.isSms || proof.secondsToSms === 0
        enabled: isOpen && !proof.isBusy
        text: !isOpen ? Texts.repeatSmsIn.arg(proof.secondsToSms) : proof.isSms ? Texts.repeatSms : Texts.getSms
        onClicked: proof.sendSms()
    }
}
