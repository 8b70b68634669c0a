import QtQuick
import Kolta.Ui
import Kolta.Screens

// A registration has been accepted; a letter brings the link that completes it.
Dialog {
    id: dialog

    property string email
    property string zid
    property string message

    closesOnPressOutside: false
    closesOnEscape: false
    onAccepted: close()

    RoundBadge {
        icon: "drafts"
    }
    Label {
        width: parent.width
        horizontalAlignment: Text.AlignHCenter
        text: Texts.checkYourEmail
        font { pixelSize: 18; weight: 600 }
        wrapMode: Text.Wrap
    }
    Label {
        width: parent.width
        horizontalAlignment: Text.AlignHCenter
        text: dialog.message || Texts.confirmationEmailSent
        color: Theme.textSecondaryColor
        font.pixelSize: 14
        lineHeight: 1.2
        wrapMode: Text.Wrap
    }
    Rectangle {
        anchors.horizontalCenter: parent.horizontalCenter
        width: Math.min(parent.width, address.implicitWidth + 52)
        height: 36
        radius: 18
        color: Theme.inputFillColor

        Icon {
            x: 12
            anchors.verticalCenter: parent.verticalCenter
            name: "email"
            size: 18
            color: Theme.textSecondaryColor
        }
        Label {
            id: address
            x: 38
            anchors.verticalCenter: parent.verticalCenter
            width: parent.width - x - 14
            text: dialog.email
            font.pixelSize: 14
        }
    }
    Column {
        width: parent.width
        spacing: 4
        visible: dialog.zid !== ""

        Label {
            anchors.horizontalCenter: parent.horizontalCenter
            text: Texts.yourZid
            color: Theme.textSecondaryColor
            font.pixelSize: 13
        }
        Label {
            objectName: "registeredZid"
            anchors.horizontalCenter: parent.horizontalCenter
            text: dialog.zid
            font { pixelSize: 28; weight: 700; letterSpacing: 1.5 }
        }
    }
    SubmitButton {
        objectName: "gotItButton"
        text: Texts.gotIt
        onClicked: dialog.close()
    }
}
