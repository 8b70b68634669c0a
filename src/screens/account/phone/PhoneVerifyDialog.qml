import QtQuick
import Kolta.Ui
import Kolta.Screens

// Waits until the user has called from the phone, or takes the code that a call to it brings.
Dialog {
    id: dialog

    property string phone

    closesOnPressOutside: false
    onOpened: proof.waitForCall()

    PhoneProof {
        id: proof
        phone: dialog.phone
        onProved: {
            dialog.close()
            Navigator.showPopup("PhoneBoundDialog", { phone: dialog.phone })
        }
    }
    PhoneHead {
        icon: "phone_in_talk"
        title: Texts.phoneVerification
        phone: dialog.phone
    }
    Item {
        width: parent.width
        height: 120
        visible: proof.isBusy
        HoneycombLoader {
            anchors.centerIn: parent
            size: 32
            colors: [Theme.accentColor, Theme.accentColor]
        }
    }
    Column {
        width: parent.width
        visible: !proof.isBusy && proof.waitsForCall
        spacing: 12

        Rectangle {
            width: parent.width
            height: words.height + 28
            radius: 12
            color: Theme.inputFillColor
            Column {
                id: words
                anchors { left: parent.left; right: parent.right; margins: 12; verticalCenter: parent.verticalCenter }
                spacing: 6
                component Line: Label {
                    width: parent.width
                    color: Theme.textSecondaryColor
                    horizontalAlignment: Text.AlignHCenter
                    font.pixelSize: 13
                }
                Line { text: Texts.callThisNumber }
                Line {
                    objectName: "callNumber"
                    text: PhoneFlow.shown(proof.callNumber)
                    color: Theme.foregroundColor
                    font { pixelSize: 22; weight: 700 }
                }
                Line { text: Texts.callIsFree }
            }
        }
        Button {
            objectName: "callButton"
            width: parent.width
            icon: "call"
            text: Texts.callNow
            color: Theme.accentColor
            textColor: Theme.onAccentColor
            onClicked: {
                if (proof.callNumber !== "")
                    WebPages.open("tel:" + (proof.callNumber.startsWith("+") ? "" : "+") + proof.callNumber)
            }
        }
        Row {
            anchors.horizontalCenter: parent.horizontalCenter
            visible: proof.secondsToCall > 0
            spacing: 8
            HoneycombLoader {
                anchors.verticalCenter: parent.verticalCenter
                size: 14
                strokeWidth: 2
            }
            Label {
                readonly property int seconds: proof.secondsToCall
                objectName: "callCountdown"
                text: Texts.waitingForCall + String(Math.floor(seconds / 60)).padStart(2, "0") + ":" + String(seconds % 60).padStart(2, "0")
                color: Theme.textSecondaryColor
                font.pixelSize: 13
            }
        }
        Label {
            width: parent.width
            visible: proof.secondsToCall === 0
            text: Texts.timeExpired
            color: Theme.dangerColor
            horizontalAlignment: Text.AlignHCenter
            font.pixelSize: 14
        }
        LinkButton {
            objectName: "callAgain"
            visible: proof.secondsToCall === 0
            text: Texts.tryToCallAgain
            onClicked: proof.waitForCall()
        }
        Divider { width: parent.width }
        LinkButton {
            objectName: "ringInstead"
            text: Texts.getIncomingCall
            onClicked: proof.ring()
        }
    }
    Column {
        width: parent.width
        visible: !proof.isBusy && !proof.waitsForCall
        spacing: 12
        onVisibleChanged: if (visible) code.takeFocus()

        PhoneCode {
            id: code
            question: Texts.lastFourDigits
            onConfirmed: proof.confirm(text)
        }
        LinkButton {
            objectName: "ringAgain"
            enabled: proof.secondsToRing === 0
            text: proof.secondsToRing === 0 ? Texts.resendPhoneCode : Texts.resendPhoneCodeIn.arg(proof.secondsToRing)
            font.underline: false
            onClicked: proof.ring()
        }
        LinkButton {
            objectName: "callInstead"
            text: Texts.callYourself
            onClicked: proof.waitForCall()
        }
    }
    actions: TextButton {
        objectName: "cancelPhoneProof"
        text: Texts.cancel
        textColor: Theme.textSecondaryColor
        onClicked: dialog.close()
    }
}
