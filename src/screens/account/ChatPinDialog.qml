import QtQuick
import Kolta.Ui
import Kolta.Screens

// Sets up the PIN of one chat, or removes the one that it has.
Dialog {
    id: dialog

    property alias chatId: pin.chatId
    property alias isForGroup: pin.isForGroup       // the plainer form of a group's page

    objectName: "chatPinDialog"
    maximumWidth: 320
    radius: 20
    padding: 20
    onClosed: pin.abandon()
    onAccepted: if (pin.asksForBiometrics) pin.saveBiometrics(biometrics.checked)
    Keys.onPressed: event => event.accepted = pin.press(event.key, event.text, event.isAutoRepeat)

    component Line: Label {
        width: parent.width
        horizontalAlignment: Text.AlignHCenter
        wrapMode: Text.Wrap
    }
    ChatPinChange {
        id: pin
        onDone: dialog.close()
    }
    Column {
        width: parent.width

        Icon {
            anchors.horizontalCenter: parent.horizontalCenter
            name: pin.asksForBiometrics ? "face" : pin.hasPin ? "lock_open" : pin.isForGroup ? "lock_outline" : "lock"
            size: 32
            color: pin.isForGroup ? Theme.textSecondaryColor : Theme.accentColor
        }
        Line {
            objectName: "pinTitle"
            topPadding: 8
            text: pin.asksForBiometrics ? Texts.chatPinIsSet : pin.title
            font { pixelSize: 18; weight: 600 }
        }
        Line {
            objectName: "pinSubtitle"
            topPadding: 4
            text: pin.asksForBiometrics ? Texts.chatBiometricsQuestion : pin.subtitle
            color: Theme.textSecondaryColor
            font.pixelSize: 13
        }
        Column {
            width: parent.width
            topPadding: 16
            visible: !pin.asksForBiometrics

            PinDots {
                objectName: "pinDots"
                anchors.horizontalCenter: parent.horizontalCenter
                entry: pin
                fillTime: pin.isForGroup ? 0 : 120
            }
            Line {
                objectName: "pinError"
                height: 32
                verticalAlignment: Text.AlignVCenter
                text: pin.error
                color: Theme.dangerColor
                font.pixelSize: 13
            }
            PinKeypad {
                anchors.horizontalCenter: parent.horizontalCenter
                bottomPadding: 4
                entry: pin
                keySize: pin.isForGroup ? 48 : 52
            }
            TextButton {
                objectName: "pinCancelButton"
                anchors.horizontalCenter: parent.horizontalCenter
                visible: !pin.isForGroup
                text: Texts.cancelPin
                onClicked: dialog.close()
            }
        }
        Column {
            width: parent.width
            topPadding: 12
            spacing: 12
            visible: pin.asksForBiometrics

            SettingRow {
                id: biometrics
                objectName: "chatBiometrics"
                width: parent.width
                radius: 12
                icon: "face"
                title: Texts.chatBiometrics
                checked: false
                onClicked: checked = !checked
            }
            Button {
                objectName: "chatPinDone"
                width: parent.width
                text: Texts.chatPinDone
                color: Theme.accentColor
                textColor: Theme.onAccentColor
                onClicked: pin.saveBiometrics(biometrics.checked)
            }
        }
    }
}
