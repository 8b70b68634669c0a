import QtQuick
import Kolta.Ui
import Kolta.Screens

// Asks for the PIN of another account before something is done in its name.
Dialog {
    id: dialog

    property var choice                     // whose enter() takes the account's slot once the PIN was right
    property accountLook account

    objectName: "accountPinDialog"
    title: Texts.enterPinCode
    maximumWidth: 320
    Keys.onPressed: event => event.accepted = pin.press(event.key, event.text, event.isAutoRepeat)

    AccountPin {
        id: pin
        slot: dialog.account.slot
        onDone: {
            dialog.close()
            dialog.choice.enter(dialog.account.slot)
        }
    }
    Row {
        width: parent.width
        spacing: 12

        AvatarCircle {
            id: picture
            size: 40
            radius: 20
            name: dialog.account.name
            url: dialog.account.avatarUrl
        }
        RichText {
            anchors.verticalCenter: parent.verticalCenter
            width: parent.width - picture.width - 12
            text: dialog.account.name
            color: Theme.foregroundColor
            font { pixelSize: 15; weight: 500 }
            maximumLineCount: 1
            Accessible.role: Accessible.StaticText
            Accessible.name: text
        }
    }
    Item {
        width: parent.width
        height: 48
        PinDots {
            anchors.centerIn: parent
            entry: pin
        }
    }
    Label {
        objectName: "pinError"
        width: parent.width
        height: 20
        horizontalAlignment: Text.AlignHCenter
        text: pin.error === "" ? Texts.typePin : pin.error
        color: pin.error === "" ? Theme.textSecondaryColor : Theme.dangerColor
        font.pixelSize: 13
    }
    actions: TextButton {
        objectName: "pinCancelButton"
        activeFocusOnTab: false             // the keyboard belongs to the digits
        text: Texts.cancelPin
        textColor: Theme.textSecondaryColor
        onClicked: dialog.close()
    }
}
